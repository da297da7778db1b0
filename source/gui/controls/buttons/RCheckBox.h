#pragma once

#include <array>

#include "gui/controls/RControlContent.h"
#include "values/RValueLink.h"

class RCheckBoxGroup;

// A box with a mark and a text beside it. It changes as soon as it is pressed, and posts onChange then; Enter
// and Space do the same.
class RCheckBox : public RControlContent {
public:
    RCheckBox(RControl& newParent, const RString& newName, RContentDataRef newContent = {},
              RCheckBoxState initialState = RCheckBoxState::Off);
    ~RCheckBox() override;

    RCheckBoxState GetState() const noexcept;
    bool IsChecked() const noexcept { return GetState() == RCheckBoxState::On; }
    // In a group one is on: the others go off, and it can't be switched off itself.
    void SetState(RCheckBoxState newState);
    // It shows and changes this flag from now on, which stays as long as the box:
    //     box.Bind(modulator.hasHighSpeed.Link());
    // A plain value gives it a state of its own again.
    void Bind(RValueLink<bool> newFlag);

    bool hasThreeStates = false;  // clicks lead from on to grayed; flags have two only

    // Instead of the style's mark.
    void SetPicture(RCheckBoxState shownState, std::shared_ptr<const RBitmap> picture, uint8_t alpha = 255);

    RSize GetMinimalContentSize() override;
    int32_t ComputePlasticSize(RAxis axis, int32_t across) override;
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
    RValueLink<bool> flag{false};  // when it is linked, in place of the state
    RCheckBoxGroup* group = nullptr;
    std::array<Picture, 3> pictures;
};

// Check boxes of which one is on: radio buttons.
class RCheckBoxGroup {
public:
    RCheckBoxGroup() = default;
    ~RCheckBoxGroup();
    RCheckBoxGroup(const RCheckBoxGroup&) = delete;
    RCheckBoxGroup& operator=(const RCheckBoxGroup&) = delete;

    void Add(RCheckBox& box);  // it goes off when another one is on
    RCheckBox* GetSelected() const noexcept;
    int32_t GetSelectedIndex() const noexcept;  // in the order of Add; -1: none
    void SelectNone();
    const std::vector<RCheckBox*>& GetBoxes() const noexcept { return boxes; }

private:
    friend RCheckBox;

    void Select(RCheckBox& selected);

    std::vector<RCheckBox*> boxes;
};

// A bold title above a text that explains it. Both texts can have mark-up (RSTML).
class RCheckBoxWithInfo : public RCheckBox {
public:
    RCheckBoxWithInfo(RControl& newParent, const RString& newName, const RString& title, const RString& info,
                      RCheckBoxState initialState = RCheckBoxState::Off);
};
