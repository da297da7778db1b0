#pragma once

#include <functional>
#include <vector>

#include "gui/controls/buttons/RButton.h"
#include "gui/forms/RShowMenu.h"

class RParameterToEditContainer;

// The button for a modulator or multiparameter in the editor. It shows the name, or "REC" while learning. A
// click opens the window, or ends the learning. The pencil at the right end and the right mouse button open a
// menu. Layouts can place more controls in the button, and the name gets the rest.
class RLearnerButton final : public RButton {
public:
    struct Options {
        std::function<RString()> getName;
        std::function<void()> open;
        std::function<std::vector<RMenuRow>()> getMenuRows = {};  // besides those for learning
        RString menuHelp = {};                                    // help for these rows
    };
    RLearnerButton(RControl& newParent, const RString& newName, RParameterToEditContainer& newLearner,
                   Options newOptions);

private:
    void AddPencil();
    void Press();
    void ShowMenu();
    void ShowName();

    const RRect& GetContentRect() const override { return GetClientRect(); }

    RParameterToEditContainer& learner;
    const Options options;
};
