#pragma once

#include <functional>
#include <vector>

#include "gui/controls/buttons/RButton.h"
#include "gui/forms/RShowMenu.h"

class RParameterToEditContainer;

// A modulator or a multiparameter in the editor: its name, or that it learns. A click opens it, or ends the
// learning; the pencil at its right end, like the right mouse button, has a menu for it. Layouts put more
// into the button, and the name takes what they leave.
class RLearnerButton final : public RButton {
public:
    struct Use {
        std::function<RString()> getName;
        std::function<void()> open;
        std::function<std::vector<RMenuRow>()> getMenuRows = {};  // besides those for learning
        RString menuHelp = {};                                    // what to know of these
        std::function<bool()> isAwake = {};                       // else its name fades
    };
    RLearnerButton(RControl& newParent, const RString& newName, RParameterToEditContainer& itsLearner,
                   Use itsUse);

private:
    void AddPencil();
    void Press();
    void ShowMenu();
    void ShowName();

    const RRect& GetContentRect() const override { return GetClientRect(); }

    RParameterToEditContainer& learner;
    const Use use;
};
