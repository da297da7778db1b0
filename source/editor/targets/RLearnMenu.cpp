#include "editor/targets/RLearnMenu.h"

#include <iterator>

#include "modulators/RModulation.h"

void RShowLearnMenu(RControl& owner, RParameterToEditContainer& learner, std::vector<RMenuRow> more) {
    RModulation& modulation = learner.GetModulation();
    if (learner.IsLearning()) return modulation.Change([&] { learner.StopLearning(); });

    const auto learn = [&](bool clearsTargets) {
        return [&learner, &modulation, clearsTargets] {
            modulation.Change([&] { learner.StartLearning(clearsTargets); });
        };
    };
    std::vector<RMenuRow> rows{
        {"Learn", "Records any parameters including ranges.", RStdIcon::Pencil, learn(false)},
        {"Clear & Learn", "Clears current parameters and then records parameters.", RStdIcon::Pencil,
         learn(true)}};
    rows.insert(rows.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
    RShowMenu(owner, rows);
}
