#pragma once

#include <optional>

#include "editor/modulators/RModulatorPages.h"
#include "presets/RPresetManager.h"

// Edits one modulator: at the left how it moves, with a page for each mode, and at the right what it moves.
class RModulatorWindow final : public RWindow {
public:
    RModulatorWindow(RControl* newOwner, RModulation& itsModulation, int32_t index);
    ~RModulatorWindow() override;

    static RString GetTitle(int32_t index);

private:
    void RefreshOwnedWindows();
    void AddCaptionButtons();
    void AddModes();
    void AddTargets();
    void Randomize();

    RModulation& modulation;
    RLFO& modulator;
    const RParameterRows rows;
    RModulatorPages pages;
    RPresetManager presets;
    std::optional<RXMLItem> beforeRandomize;
};
