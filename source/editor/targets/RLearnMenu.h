#pragma once

#include "gui/forms/RShowMenu.h"

class RParameterToEditContainer;

// What the pencil of a modulator or a multiparameter does. While that learns, it ends the learning; otherwise
// a menu offers to begin, with what else there is to do.
void RShowLearnMenu(RControl& owner, RParameterToEditContainer& learner, std::vector<RMenuRow> more = {});
