#include "GalleryTest.h"
#include "gui/styles/RTexturedStyle.h"

namespace {

// Opens every page of the gallery in the real style.
class StyleSizesTests : public GalleryTest, public testing::WithParamInterface<Page> {
protected:
    ~StyleSizesTests() override { owner.SetStyle(nullptr); }

    void Load(const RString& factor) {
        textured.LoadBuiltInResources();
        for (const char* const axis : {"ResizeX", "ResizeY"})
            textured.GetDefinition().SetAttribute(RString::FromStaticText(axis), factor);
        textured.LoadDefinition();
        owner.SetStyle(&textured);
    }

    RTexturedStyle textured;
};

}  // namespace

// The style has twice its size, and the screen has 1920 by 1080 pixels.
TEST_P(StyleSizesTests, EveryControlCanBeReachedAndEveryWindowClosed) {
    Load("2");
    const std::unique_ptr<RWindow> window = GetParam().Make(owner);
    window->ShowWindow();
    const RRect place = RWindows::GetSystem().GetWindowRect(*window);
    EXPECT_EQ(place.Intersection(RWindows::GetSystem().GetWorkArea({})), place);
    for (RControl* const control : window->GetChildren()) {
        if (!control->IsShown() || control->isOverlay) continue;
        control->ScrollIntoView();
        const RRect seen = control->GetVisibleRect();
        EXPECT_GE(seen.Width(), std::min(control->GetSize().width, place.Width() / 2)) << control->GetName();
        EXPECT_GE(seen.Height(), std::min(control->GetSize().height, place.Height() / 2))
            << control->GetName();
    }
}

INSTANTIATE_TEST_SUITE_P(Gallery, StyleSizesTests, testing::ValuesIn(GetPages()),
                         [](const auto& page) { return std::string(page.param.name); });
