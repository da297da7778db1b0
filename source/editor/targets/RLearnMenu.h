#pragma once

#include "gui/forms/RShowMenu.h"

class RParameterToEditContainer;

// The action of the pencil button of a modulator or multiparameter. Ends the learning, if it is learning.
// Otherwise shows a menu to start it, followed by the rows in `more`.
void RShowLearnMenu(RControl& owner, RParameterToEditContainer& learner, std::vector<RMenuRow> more = {});
