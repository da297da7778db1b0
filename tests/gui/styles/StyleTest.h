#pragma once

#include <gtest/gtest.h>

#include "gui/controls/RWindow.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "streams/TestDisk.h"

// The library's own style, in windows that nobody sees, and with a disk that holds no others.
class StyleTest : public testing::Test {
protected:
    StyleTest() { RStyle::SetDefault(&style); }
    ~StyleTest() override { RStyle::SetDefault(nullptr); }

    // As the package says it, but for these attributes of one of its elements.
    struct Change {
        RString element;  // empty: the whole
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
