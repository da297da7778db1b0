#pragma once

#include "gui/styles/RBaseStyle.h"

// The style of all windows. Its package defines how every element of every control looks in each state,
// tinted with the user's main colours.
//
// Styles are files "<name>.rrf" in a folder (GetStylesFolder), and one style is built into the library. The
// editor opens the one that the user has chosen:
//
//     const std::unique_ptr<RTexturedStyle> style = RTexturedStyle::OpenForUser();
class RTexturedStyle final : public RBaseStyle {
public:
    RTexturedStyle();
    ~RTexturedStyle() override;

    // Opens the style that the user has chosen last, from "Style.cfg". If it is missing or damaged, opens the
    // built-in style instead.
    static std::unique_ptr<RTexturedStyle> OpenForUser();

    // Lets the user try out settings: all open windows show them at once. If that fails, it throws and
    // restores the previous style.
    void Change(const RXMLItem& settings);
    RStringList GetStyleNames() const;  // all that the user can choose

    RStyleInfo GetInfo() const override;
    RString GetStylesFolder() const override;  // for this user; if it doesn't exist, the one for all users

    // In addition to the settings of RBaseStyle, the name of the style ("Style"). "Silver" is built into the
    // library. If there is no file for another name, "Default" is loaded, then any other style, and finally
    // the built-in one.
    void LoadSettings(const RXMLItem& settings) override;
    void StoreSettings(RXMLItem& settings) const override;

    RSize GetMinimalSize(const RControl& control) const override;
    RPoint GetBorderSize(const RControl& control, bool forChildren) const override;
    int32_t GetCaptionHeight(const RControl& control) const override;
    int32_t MeasureCaptionWidth(RControl& control) override;
    RRect GetCaptionArea(const RControl& control) const override;
    RRect GetFrameRect(const RControl& control, bool forChildren) const override;

    // Paints controls that show a value as if it were at its minimum.
    void PaintControl(RControl& control, RDrawer& drawer) override;
    void AdjustContentRect(const RControl& control, RRect& content) const override;

    void PaintCheckBox(RControl& control, RDrawer& drawer, const RCheckMark& check) override;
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
        bool Contains(int32_t position) const noexcept { return position >= begin && position <= end; }
    };

    void LoadTextures(const RStylePackageReader& source, RStyleBasics& newBasics) override;
    Thumb PlaceScrollBarThumb(const RControl& scrollBar, const RScrollRange& range) const;
    void PaintWindow(RControl& control, RDrawer& drawer) const;
    void PaintCaption(RControl& control, RDrawer& drawer) const;
    void PaintSizeGrip(const RWindow& window, RDrawer& drawer) const;

    std::unique_ptr<const Textures> textures;
};
