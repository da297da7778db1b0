#pragma once

#include <functional>
#include <span>

#include "gui/controls/RPanel.h"
#include "gui/graphs/RBarMeter.h"
#include "gui/graphs/RGraphAxis.h"
#include "values/RPeakLevel.h"

class RButton;
class RStatic;
class RPeakMeters;

// A meter with a name, a bar for each channel, and a read-out of the highest peak so far. See RPeakMeters.
class RPeakMeter : public RPanel {
public:
    enum Kind {
        Level,
        Reduction,           // gain reduction: levels are 1 - gain, and bars hang from the top
        ReductionInDecibels  // the same, down to -20 dB
    };
    RPeakMeter(RControl& newParent, const RString& title, RPeakMeters& newRow,
               std::span<RPeakLevel> shownLevels, Kind newKind);

    void SetSelected(bool shouldBeSelected);  // highlights its name
    void Actualise() override;

private:
    friend class RPeakMeters;
    void ShowChannels(int32_t count);
    void OnReadout();
    double GetPosition(double level) const;

    RPeakMeters& row;
    const std::span<RPeakLevel> levels;
    const Kind kind;
    RStatic* name;
    RButton* readout = nullptr;
    std::vector<RBarMeter*> bars;
    double shownPeak = -1;
};

// Peak meters side by side, with scales between them. They read their levels 20 times a second and repaint
// what has changed:
//
//     auto& meters = panel.Add<RPeakMeters>("Meters", 8, true);
//     meters.AddScale(false);
//     meters.AddMeter("In", levels.Get(RSoundListener::Input));
//     meters.AddMeter("Out", levels.Get(RSoundListener::Output));
//     meters.AddScale(true);
//     meters.countChannels = [&levels] { return levels.GetChannelCount(); };
//
// If there are more channels than a meter has bars, a menu lets the user choose which ones are shown.
class RPeakMeters : public RPanel {
public:
    // With read-outs, a click on one resets the highest peaks of all meters, and a click with Ctrl only those
    // of its own meter.
    RPeakMeters(RControl& newParent, const RString& newName, int32_t maximalBarCount = 2,
                bool withReadouts = false);

    RPeakMeter& AddMeter(const RString& title, std::span<RPeakLevel> levels,
                         RPeakMeter::Kind kind = RPeakMeter::Level);
    // `isAtRight`: the scale stands to the right of the meters that it describes.
    void AddScale(bool isAtRight);
    void AddReductionScale(bool isAtRight);  // for RPeakMeter::ReductionInDecibels
    void AddSpace(int32_t width);

    std::function<int32_t()> countChannels;  // returns the current number of channels, if it can change
    int32_t firstChannel = 0;                // first channel that is shown; the user can change it

    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnTimer() override { Actualise(); }
    void Actualise() override;

private:
    friend class RPeakMeter;
    void AddScale(RGraphAxis axis, bool isAtRight);
    void ShowChannels(int32_t count);
    void ShowMenu();

    const int32_t barCount;
    const bool hasReadouts;
    int32_t channelCount;
    std::vector<RPeakMeter*> meters;
};
