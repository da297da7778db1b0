#pragma once

#include <functional>

#include "dsp/filters/RDetectorEqualizer.h"
#include "dsp/followers/RDynamicsProcessorFollower.h"
#include "gui/controls/RWindow.h"
#include "gui/forms/RSetting.h"

class RPanel;

// How a follower hears its sound, and how fast it moves. The sound takes each change over at once.
class RDynamicsProcessorAdvancedSettings final : public RWindow {
public:
    using Processor = RDynamicsProcessorFollower::RAttackReleaseProcessor;
    struct Detector {
        RFollowerSettings& settings;
        Processor& processor;
        RDetectorEqualizer& equalizer;
        RSynchronizer* lock;           // keeps the sound away from all of them
        std::function<void()> update;  // with the lock held: makes the sound follow them
    };
    RDynamicsProcessorAdvancedSettings(RControl* newOwner, Detector edited);

private:
    void AddLevelRows(RPanel& panel);
    void AddSpeedRows(RPanel& panel);
    void AddEqualizer();
    void Change(const std::function<void()>& change);
    template <class T>
    RSetting Link(T& field);

    const Detector detector;
};
