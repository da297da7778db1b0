#pragma once

#include <span>

class RControl;

// How one uses a kind of control: what its help tells besides what the single one is for. A class names its
// own with RControl::GetUsage:
//
//     const RControlUsage* RVector2DEditor::GetUsage() const {
//         static constexpr RControlUsage::Action actions[] = {{"<control>Click/drag ...</control> to set
//         ..."}}; static constexpr RControlUsage usage{"Vector editor", "Vector editor is ...", actions};
//         return &usage;
//     }
//
// The texts are mark-up, with <control> around the names of keys and buttons, and are translated when they
// are shown.
struct RControlUsage {
    // What the mouse or a key does.
    struct Action {
        const char* text;
        bool (*isPossible)(const RControl& control) = nullptr;  // null: always
    };

    // Without a name it is a part of the control around it, whose help tells of its actions.
    const char* name = nullptr;
    const char* description = "";
    std::span<const Action> actions = {};
};
