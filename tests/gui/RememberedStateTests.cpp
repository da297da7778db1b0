#include "GalleryTest.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

namespace {

// Tests whether every page of the gallery opens as it was left.
class RememberedStateTests : public GalleryTest, public testing::WithParamInterface<Page> {
protected:
    void UseAll(const RControl& parent) {
        const std::vector<RControlPointer<>> children(parent.GetChildren().begin(),
                                                      parent.GetChildren().end());
        for (const RControlPointer<>& child : children) {
            if (!child || !child->IsShown()) continue;
            user.Click(On(*child));
            user.Wheel(-1);
            user.Advance(1000);
            if (child) UseAll(*child);
        }
    }
    static std::string ToText(const RXMLItem& state) {
        RMemoryStream text;
        state.SaveToStream(text);
        return *text.GetBuffer();
    }
};

std::vector<Page> GetRememberingPages() {
    std::vector<Page> pages = GetPages();
    // The preset window is left out, because it selects the preset that is playing.
    std::erase_if(pages, [](const Page& page) { return std::string_view(page.name) == "presets"; });
    return pages;
}

}  // namespace

TEST_P(RememberedStateTests, EachPageOpensAsItWasLeft) {
    const std::unique_ptr<RWindow> window = GetParam().Make(owner);
    window->ShowWindow();
    UseAll(*window);
    RXMLItem left("ControlState");
    window->SaveState(left);

    const std::unique_ptr<RWindow> opened = GetParam().Make(owner);
    opened->ShowWindow();
    opened->LoadState(left);
    user.Settle();
    RXMLItem found("ControlState");
    opened->SaveState(found);
    EXPECT_EQ(ToText(found), ToText(left));
}

INSTANTIATE_TEST_SUITE_P(Gallery, RememberedStateTests, testing::ValuesIn(GetRememberingPages()),
                         [](const auto& page) { return std::string(page.param.name); });
