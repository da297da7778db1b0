#pragma once

#include <functional>

#include "dsp/filters/RDetectorEqualizer.h"
#include "dsp/followers/RDynamicsProcessorFollower.h"
#include "gui/controls/RWindow.h"
#include "gui/forms/RSetting.h"

class RPanel;

// Advanced settings of an envelope follower: how it measures the level of its input, and how fast it reacts.
// Changes take effect immediately.
class RDynamicsProcessorAdvancedSettings final : public RWindow {
public:
    using Processor = RDynamicsProcessorFollower::RAttackReleaseProcessor;
    struct Detector {
        RFollowerSettings& settings;
        Processor& processor;
        RDetectorEqualizer& equalizer;
        RSynchronizer* lock;           // keeps the audio thread away from all of them
        std::function<void()> update;  // called with the lock held; applies the changes
    };
    RDynamicsProcessorAdvancedSettings(RControl* newOwner, Detector editedDetector);

private:
    void AddLevelRows(RPanel& panel);
    void AddSpeedRows(RPanel& panel);
    void AddEqualizer();
    void Change(const std::function<void()>& change);
    template <class T>
    RSetting Link(RAtomicValue<T>& field);

    const Detector detector;
};
