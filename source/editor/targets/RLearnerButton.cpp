#include "editor/targets/RLearnerButton.h"

#include <utility>

#include "editor/targets/RLearnMenu.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RRows.h"
#include "modulators/RModulation.h"

RLearnerButton::RLearnerButton(RControl& newParent, const RString& newName,
                               RParameterToEditContainer& newLearner, Options newOptions)
    : RButton(newParent, newName), learner(newLearner), options(std::move(newOptions)) {
    AddPencil();
    RBindPress(*this, [this] { Press(); });
    onRightClick.Connect(this, &RLearnerButton::ShowMenu);
    RUpdateOnRefresh(*this, [this] { ShowName(); });
}

void RLearnerButton::AddPencil() {
    auto& pencil = Add<RButton>("Menu", RContentDataRef({.image = RStdIcon::Pencil}));
    pencil.SetControlType(RControlType::NoBackground);
    pencil.SetHelp(
        RTranslate(
            "<name><img icon=pencil> button</name> displays a menu with learning capabilities, as the "
            "right mouse button does. While it learns, every parameter that you touch becomes a target, "
            "within the range in which you move it. Move the feedback from -20 dB to -6 dB, for "
            "example, and it will be taken from -20 dB to -6 dB.") +
        RTranslate(options.menuHelp));
    AddLayout<RLayoutRight>().AddControl(pencil);
    pencil.onClick.Connect(this, &RLearnerButton::ShowMenu);
    pencil.onRightClick.Connect(this, &RLearnerButton::ShowMenu);
}

void RLearnerButton::Press() {
    if (learner.IsLearning())
        learner.GetModulation().Change([this] { learner.StopLearning(); });
    else
        options.open();
}

void RLearnerButton::ShowMenu() {
    RTry(*this, [this] {
        RShowLearnMenu(*this, learner, options.getMenuRows ? options.getMenuRows() : std::vector<RMenuRow>());
    });
}

// Shows the name at the left, not centred as in other buttons.
void RLearnerButton::ShowName() {
    const bool isLearning = learner.IsLearning();
    const RString name = isLearning ? RString("REC") : options.getName();
    if (GetContent()->text == name && (GetContent()->font == RStdFont::Bold) == isLearning) return;
    RContentDataRef shown =
        RContentDataRef::FromText(name, RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots);
    shown.Change().alignment = RAlignment::LeftCenter;
    if (isLearning) shown.Change().font = RStdFont::Bold;
    RControlContent::SetContent(std::move(shown));
}
