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

// A name, a bar for each channel, and the highest peak so far. See RPeakMeters.
class RPeakMeter : public RPanel {
public:
    enum Kind {
        Level,
        Reduction,           // of a gain: the levels are 1 - gain, and the bars hang from the top
        ReductionInDecibels  // the same, down to -20 dB
    };
    RPeakMeter(RControl& newParent, const RString& title, RPeakMeters& itsRow,
               std::span<RPeakLevel> shownLevels, Kind newKind);

    void SetSelected(bool shallBeSelected);  // its name has the colour of what is edited
    void Actualise() override;

private:
    friend class RPeakMeters;
    void ShowChannels(int32_t count);
    void OnReadout();
    double GetPlace(double level) const;

    RPeakMeters& row;
    const std::span<RPeakLevel> levels;
    const Kind kind;
    RStatic* name;
    RButton* readout = nullptr;
    std::vector<RBarMeter*> bars;
    double shownPeak = -1;
};

// Meters side by side, between scales. They look at their levels 20 times a second, and repaint what differs:
//
//     auto& meters = panel.Add<RPeakMeters>("Meters", 8, true);
//     meters.AddScale(false);
//     meters.AddMeter("In", levels.Get(RSoundListener::Input));
//     meters.AddMeter("Out", levels.Get(RSoundListener::Output));
//     meters.AddScale(true);
//     meters.countChannels = [&levels] { return levels.GetChannelCount(); };
//
// When there are more channels than a meter has bars, a menu lets the user choose some of them.
class RPeakMeters : public RPanel {
public:
    // With read-outs, a click forgets the peaks of all meters, and with Ctrl that of one.
    RPeakMeters(RControl& newParent, const RString& newName, int32_t mostBars = 2, bool withReadouts = false);

    RPeakMeter& AddMeter(const RString& title, std::span<RPeakLevel> levels,
                         RPeakMeter::Kind kind = RPeakMeter::Level);
    void AddScale(bool isBehind);           // the meters that it describes
    void AddReductionScale(bool isBehind);  // likewise, for RPeakMeter::ReductionInDecibels
    void AddSpace(int32_t width);

    std::function<int32_t()> countChannels;  // that there are now, when that can change
    int32_t firstChannel = 0;                // that is shown, as the user has chosen it

    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnTimer() override { Actualise(); }
    void Actualise() override;

private:
    friend class RPeakMeter;
    void AddScale(RGraphAxis axis, bool isBehind);
    void ShowChannels(int32_t count);
    void ShowMenu();

    const int32_t barCount;
    const bool hasReadouts;
    int32_t channelCount;
    std::vector<RPeakMeter*> meters;
};
