#pragma once

#include "dsp/generators/RSignalGenerator.h"
#include "gui/controls/RControl.h"

// Shows one cycle of a waveform. The user can drag it to change the phase. This posts onChange, and the owner
// then has to compute the generator's table. If the table is changed elsewhere, the next refresh of the
// window shows it.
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
