#pragma once

#include "gui/styles/RControlTextures.h"
#include "gui/styles/RStyleBasics.h"
#include "gui/styles/RTexturedStyle.h"

// Everything in the style definition that describes how controls are painted.
struct RTexturedStyle::Textures {
    Textures(const RStylePackageReader& source, RStyleBasics& basics);
    Textures(const Textures&) = delete;

    const RCaptionTexture* FindCaption(const RControl& control) const noexcept;  // null if it has none
    const RScrollBarTexture& GetScrollBar(RAxis axis) const noexcept {
        return axis == RAxis::Horizontal ? horizontalScrollBar : verticalScrollBar;
    }

    RWindowTexture window, panel, control, edit, menu;
    RButtonTexture button, captionButton;
    RCheckBoxTexture checkBox, radioButton;
    RTrackerTexture tracker, progressBar;
    RRotatorTexture rotator, knob;
    RScrollBarTexture horizontalScrollBar, verticalScrollBar;
    RBarTexture tabSet, menuBar;
    RItemTexture listItem, menuItem;
    RSplitterTexture splitter;
    RTreeTexture tree;
    REnumArray<RCheckBoxState, RBitmap> itemMarks;
    uint8_t itemMarkAlpha = 255;

    // For each kind of control, its background, and its frame if it can have a caption. Null if it has none.
    REnumArray<RControlType, const RStateTexture*> backgrounds{};
    REnumArray<RControlType, const RWindowTexture*> frames{};
};
