#pragma once

#include <vector>

#include "dsp/generators/RSignalGenerator.h"
#include "gui/controls/RControl.h"

// One cycle of a waveform, whose phase the mouse moves. It posts onChange then: whoever hears that computes
// the generator's table. A table that somebody else has changed is shown at the next refresh of the window.
class RSignalGeneratorViewer final : public RControl {
public:
    RSignalGeneratorViewer(RControl& newParent, const RString& newName, RSignalGenerator& shownGenerator);

    void ShowTable();

    RSize GetMinimalContentSize() override;
    RStretch GetStretch() const override { return {true, true}; }
    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;

private:
    void SetPhase(double phase);

    RSignalGenerator& generator;
    RSignalGenerator::Cycle shown;  // a copy, so that painting holds no lock
    RPoint anchor;                  // where the pointer stays during a drag
};
