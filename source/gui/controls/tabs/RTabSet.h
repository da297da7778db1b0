#pragma once

#include "gui/controls/buttons/RButton.h"
#include "gui/controls/tabs/RIndexChoice.h"

// Tabs in a row. Each can have a page, which is shown while its tab is selected:
//
//     auto& tabs = panel.Add<RTabSet>("mode", true);
//     auto& pages = panel.AddLayout<RLayoutSwitch>();
//     pages.AddControl(normal);
//     tabs.AddTab(RContentDataRef::FromText("Normal"), &normal);
//
// The tabs share the width of the control, or have widths of their own. In the latter case, two buttons
// scroll the row, and a right click lists all tabs.
class RTabSet : public RIndexChoice {
public:
    explicit RTabSet(RControl& newParent, const RString& newName = {}, bool shouldFitAllButtons = false);

    // If the width is 0, it follows from the content. Returns the index of the tab.
    int32_t AddTab(RContentDataRef content, RControl* page = nullptr, int32_t width = 0);
    void SetPage(int32_t index, RControl& page);
    void SetFitAllButtons(bool shouldFitAllButtons);

    // Shows this flag as an icon in the tab. A click on the icon toggles the flag and posts onFlagChange.
    void BindTabFlag(int32_t index, RValueLink<bool> flag);
    REvent<ROnItemParams<int32_t>> onFlagChange;

    int32_t GetItemCount() const override { return static_cast<int32_t>(tabs.size()); }
    RRect GetItemRect(int32_t index) const override;
    void ScrollToTab(int32_t index);

    const RControlUsage* GetUsage() const override;
    RSize GetMinimalContentSize() override;
    RStretch GetStretch() const override { return {!fitsAllButtons, !fitsAllButtons}; }
    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    bool PreviewEvent(const RSystemEvent& event) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;

protected:
    void OnSelected() override;
    void OnItemPressed(int32_t index, RPoint point) override;

private:
    struct Tab {
        RContentDataRef content;
        RControlPointer<> page;
        int32_t fixedWidth;  // 0: it follows from the content
        std::optional<RValueLink<bool>> flag = {};
        // The width of the content in a scrolling row, and the sum of the widths of all tabs before this one.
        int32_t width = 0;
        int32_t offset = 0;
    };

    void PrepareButton(RRepeaterButton& button);
    void ShowButtons();
    void EnableButtons();
    void ScrollLeft();
    void ScrollRight();
    int32_t FindLastTabBefore(int32_t x) const;
    void ShowTabMenu();

    RControl* GetSelectedPage() const;
    RSize MeasureTab(RDrawer& drawer, size_t index);  // returns the size of its content
    RSize MeasureTabs();
    int32_t GetFlagWidth() const;
    RRect GetContentRect(int32_t index) const;
    RRect GetFlagRect(int32_t index) const;
    void DrawTab(RDrawer& drawer, int32_t index);
    void DrawContent(RDrawer& drawer, int32_t index);

    std::vector<Tab> tabs;
    bool fitsAllButtons;
    int32_t scrollOffset = 0;  // of the row, to the left
    int32_t laidOutWidth = 0;
    RRepeaterButton leftButton;
    RRepeaterButton rightButton;
};
