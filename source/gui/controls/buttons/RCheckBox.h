#pragma once

#include <array>

#include "gui/controls/RControlContent.h"
#include "values/RValueLink.h"

class RCheckBoxGroup;

// A box with a mark and a text beside it. Pressing the mouse or Enter changes it at once, and posts onChange.
class RCheckBox : public RControlContent {
public:
    RCheckBox(RControl& newParent, const RString& newName, RContentDataRef newContent = {},
              RCheckBoxState initialState = RCheckBoxState::Off);
    ~RCheckBox() override;

    RCheckBoxState GetState() const noexcept;
    bool IsChecked() const noexcept { return GetState() == RCheckBoxState::On; }
    // In a group, switching one box on switches the others off, and none can be switched off directly.
    void SetState(RCheckBoxState newState);
    // From now on, the box shows and changes this flag, which must outlive it:
    //     box.Bind(modulator.hasHighSpeed.Link());
    // Pass a plain value to give the box a state of its own again.
    void Bind(RValueLink<bool> newFlag);

    bool hasThreeStates = false;  // clicks also select Grayed; not with a linked flag

    // Replaces the style's mark for this state.
    void SetPicture(RCheckBoxState shownState, std::shared_ptr<const RBitmap> picture, uint8_t alpha = 255);

    RSize GetMinimalContentSize() override;
    int32_t ComputePlasticSize(RAxis axis, int32_t crossSize) override;
    void AdjustRects(RRect& frame, RRect& client) override;
    bool OnEvent(const RSystemEvent& event) override;
    void Paint(RDrawer& drawer) override;
    RStdCursor GetCursor(RPoint) override { return RStdCursor::Link; }
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    friend RCheckBoxGroup;

    struct Picture {
        std::shared_ptr<const RBitmap> bitmap;
        uint8_t alpha = 255;
    };

    int32_t GetMarkWidth() const;
    void Toggle();
    void Store(RCheckBoxState newState);

    RCheckBoxState state;
    RValueLink<bool> flag{false};  // replaces `state` while it is linked
    RCheckBoxGroup* group = nullptr;
    std::array<Picture, 3> pictures;
};

// Check boxes of which only one can be on: radio buttons.
class RCheckBoxGroup {
public:
    RCheckBoxGroup() = default;
    ~RCheckBoxGroup();
    RCheckBoxGroup(const RCheckBoxGroup&) = delete;
    RCheckBoxGroup& operator=(const RCheckBoxGroup&) = delete;

    void Add(RCheckBox& box);  // switches the box off if another one is on
    RCheckBox* GetSelected() const noexcept;
    int32_t GetSelectedIndex() const noexcept;  // in the order of Add; -1: none
    void SelectNone();
    const std::vector<RCheckBox*>& GetBoxes() const noexcept { return boxes; }

private:
    friend RCheckBox;

    void Select(RCheckBox& selected);

    std::vector<RCheckBox*> boxes;
};

// A check box with a bold title above an explanation. Both can have mark-up (RSTML).
class RCheckBoxWithInfo : public RCheckBox {
public:
    RCheckBoxWithInfo(RControl& newParent, const RString& newName, const RString& title, const RString& info,
                      RCheckBoxState initialState = RCheckBoxState::Off);
};
