#pragma once

#include <gtest/gtest.h>

#include "gui/controls/RWindow.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "streams/TestDisk.h"

// Tests the built-in style off the screen, and with a temporary disk that holds no other styles.
class StyleTest : public testing::Test {
protected:
    StyleTest() { RStyle::SetDefault(&style); }
    ~StyleTest() override { RStyle::SetDefault(nullptr); }

    // Changes an attribute of the built-in style.
    struct Change {
        RString element;  // if this is empty, the attribute belongs to the root
        RString attribute;
        RString value;
    };
    void Load(const std::vector<Change>& changes = {}) {
        style.LoadBuiltInResources();
        for (const Change& change : changes) {
            RXMLItem& root = style.GetDefinition();
            RXMLItem& item = change.element.IsEmpty() ? root : *root.GetRequiredSubItem(change.element);
            item.SetAttribute(change.attribute, change.value);
        }
        style.LoadDefinition();
    }

    TestDisk disk;
    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    ROffscreenWindowSystem& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    RTexturedStyle style;
};
