#pragma once

#include <span>

class RControl;

// Help text about a kind of control: how to use any knob, for example, as opposed to what a particular knob
// does. A class returns its own from RControl::GetUsage:
//
//     const RControlUsage* RVector2DEditor::GetUsage() const {
//         static constexpr RControlUsage::Action actions[] = {{"<control>Click/drag</control> to set ..."}};
//         static constexpr RControlUsage usage{"Vector editor", "Vector editor is ...", actions};
//         return &usage;
//     }
//
// The texts are mark-up, with <control> around the names of keys and buttons, and are translated when they
// are shown.
struct RControlUsage {
    // Something that the user can do with the mouse or the keyboard.
    struct Action {
        const char* text;
        bool (*isPossible)(const RControl& control) = nullptr;  // null: always
    };

    // Null for a control that is a part of its parent: the parent's help then lists its actions.
    const char* name = nullptr;
    const char* description = "";
    std::span<const Action> actions = {};
};
