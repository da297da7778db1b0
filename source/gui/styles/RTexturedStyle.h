#pragma once

#include "gui/styles/RBaseStyle.h"

// The style of all windows: its package says what every element of every control looks like, in each state,
// and the user's main colours tint it.
//
// Styles are files "<name>.rrf" in a folder (GetStylesFolder), and one is a part of the library. The editor
// opens with
//
//     const std::unique_ptr<RTexturedStyle> style = RTexturedStyle::OpenForUser();
class RTexturedStyle final : public RBaseStyle {
public:
    RTexturedStyle();
    ~RTexturedStyle() override;

    // What the user has chosen last, from "Style.cfg". A style that is missing or damaged is replaced by the
    // one of the library.
    static std::unique_ptr<RTexturedStyle> OpenForUser();

    // For a user who tries settings: all open windows show them at once. When that fails it throws, and
    // everything stays as it was.
    void Change(const RXMLItem& settings);
    RStringList GetStyleNames() const;  // of all that he can choose

    RStyleInfo GetInfo() const override;
    RString GetStylesFolder() const override;  // the user's, unless only the one for all users exists

    // Besides what any style has, its name: "Style". "Silver" is in the library, too. Any other name without
    // a file means "Default", and then any style that is there.
    void LoadSettings(const RXMLItem& settings) override;
    void StoreSettings(RXMLItem& settings) const override;

    RSize GetMinimalSize(const RControl& control) const override;
    RPoint GetBorderSize(const RControl& control, bool forChildren) const override;
    int32_t GetCaptionHeight(const RControl& control) const override;
    int32_t MeasureCaptionWidth(RControl& control) override;
    RRect GetCaptionArea(const RControl& control) const override;
    RRect GetFrameRect(const RControl& control, bool forChildren) const override;

    // Controls that show a value are painted at its lowest place.
    void PaintControl(RControl& control, RDrawer& drawer) override;
    void AdjustContentRect(const RControl& control, RRect& content) const override;

    void PaintCheckBox(RControl& control, RDrawer& drawer, const RShownCheck& check) override;
    void PaintDial(RControl& control, RDrawer& drawer, double zero, double position) override;
    void PaintTracker(RControl& control, RDrawer& drawer, double from, double to, bool hasValueBox) override;
    void PaintScrollBar(RControl& control, RDrawer& drawer, const RScrollRange& range) override;

    void PaintItem(RControl& control, RDrawer& drawer, const RRect& area, uint8_t itemFlags,
                   bool isCurrent) override;
    void PaintItemCheck(RControl& control, RDrawer& drawer, const RRect& area, RCheckBoxState state) override;
    void PaintTreeButton(RControl& control, RDrawer& drawer, const RRect& area, RPoint center,
                         bool isOpen) override;
    void PaintTreeLines(RControl& control, RDrawer& drawer, RPoint from, RPoint to) override;
    void PaintTab(RControl& control, RDrawer& drawer, const RRect& area, bool isSelected) override;
    void PaintMenuBarItem(RControl& control, RDrawer& drawer, const RRect& area, bool isOpen,
                          bool isEnabled) override;
    void PaintSplitter(RControl& control, RDrawer& drawer, const RRect& area, RAxis axis,
                       bool isPressed) override;

    double GetTrackerValueAt(const RControl& tracker, bool hasValueBox, int32_t x) const override;
    RRect GetTrackerRect(const RControl& tracker) const override;
    int32_t HandleScrollBarEvent(const RControl& scrollBar, RScrollRange& range,
                                 const RSystemEvent& event) const override;
    RStdCursor HitTestScrollBar(const RControl& scrollBar, const RScrollRange& range,
                                RPoint point) const override;

private:
    struct Textures;
    struct Thumb {
        int32_t begin;
        int32_t end;  // its last pixel
        bool Contains(int32_t place) const noexcept { return place >= begin && place <= end; }
    };

    void LoadTextures(const RStyleSource& source, RStyleBasics& newBasics) override;
    Thumb PlaceScrollBarThumb(const RControl& scrollBar, const RScrollRange& range) const;
    void PaintWindow(RControl& control, RDrawer& drawer) const;
    void PaintCaption(RControl& control, RDrawer& drawer) const;
    void PaintSizeGrip(const RWindow& window, RDrawer& drawer) const;

    std::unique_ptr<const Textures> textures;
};
