#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/events/REvent.h"
#include "modulators/RLFO.h"
#include "modulators/RMIDIControllers.h"
#include "modulators/RMultiParameter.h"
#include "plugin/RAudioPlugin.h"
#include "plugin/processing/RLatencyLine.h"

// Everything that moves the parameters of one plug-in besides its user and its host: four modulators, four
// multiparameters, and rows of MIDI controllers and notes.
//
//     RModulation modulation{plugin, editorLock, dataLock};
//     modulation.AddParameters();
//     modulation.Prepare(layout, sampleRate);
//     length = modulation.Move(time, 32);   // before each step of the sound
//     modulation.Hear(inputs, length);      // the sound of it
class RModulation {
public:
    static constexpr int32_t modulatorCount = 4;
    static constexpr int32_t multiParameterCount = 4;

    // The locks are the plug-in's, and are taken in this order.
    RModulation(RAudioPlugin& modulatedPlugin, RSynchronizer& pluginEditorLock,
                RSynchronizer& pluginDataLock);
    RModulation(const RModulation&) = delete;
    RModulation& operator=(const RModulation&) = delete;

    void AddParameters();  // hundreds of them

    // --- With the data lock held --------------------------------------------------------------------------
    void Prepare(const RChannelLayout& newLayout, double newSampleRate);  // takes memory
    void SetLatency(int32_t frames);  // likewise: of the sound until it gets to what is moved. After Prepare
    // On the audio thread. Moves the parameters after what was heard since it did so last: so it needs no
    // sound that is still to come, and the length of the host's blocks makes no difference. Gives the frames
    // until it wants to move them again, as many as wanted or fewer; 0: nothing moves.
    int32_t Move(const RHostTime& time, int32_t wantedFrames);
    // The sound from there on, in one or several parts. The table is laid out as RChannelLayout says.
    void Hear(const float* const* inputs, int32_t frames) noexcept;
    // Forgets the sound and the time, but not what it has moved. Where the host begins anew, before a block.
    // It stands still until the first sound gets to what it moves.
    void BeginAnew(int32_t newFramesToSound) noexcept;

    // Parameters that modulators write for the host. On the audio thread, without any lock.
    template <class Send>
    void SendWrittenAutomation(const Send& send) {
        for (RLFO& modulator : modulators)
            if (modulator.TakeWrittenAutomation())
                send(modulator.GetAutomatedIndex(), modulator.settings.Get(RLFOSettings::AutomatedValue));
    }

    // --- For the user -------------------------------------------------------------------------------------
    // Holds both locks, so that anything here may change. Editors hear of it, and the host of all parameters
    // that have another value then.
    void Change(const std::function<void()>& change);
    REvent<ROnNotifyParams> changed;  // on the GUI thread: targets may be others now

    // A part of it as settings of their own: for presets, the clipboard, or to undo something. `store`
    // carries it from or to an item. Loading that fails throws, and changes nothing.
    using StorePart = std::function<void(const RStoreContext& context)>;
    void Save(RXMLItem& settings, const StorePart& store);
    void Load(RXMLItem& settings, const StorePart& store);

    // Parameters have come to other places, as those of a band do. What moves one goes with it.
    void FollowParameters(const RParameterReference::Find& find);
    int32_t GetMoveCount() const noexcept { return moveCount; }  // how often that has happened

    // To another place: those between both move by one. What moves them goes with them.
    void MoveMultiParameter(int32_t from, int32_t to);

    // The user has moved a parameter, and it has this value now.
    void LearnParameterChange(int32_t parameter, double value);

    // Off: all of them rest, and what they have moved is the user's again.
    RLiveValue<bool> areModulatorsEnabled = true;
    void DisableModulators();

    // Through the system's clipboard, also to another plug-in. When that holds no such thing, pasting throws
    // and changes nothing.
    void Copy(RLFO& modulator);
    void Copy(RMultiParameter& multiParameter);
    void Paste(RLFO& modulator);
    void Paste(RMultiParameter& multiParameter);

    // Before the locks are taken for that: what takes longer than sound can wait.
    void PrepareToLoad(const RXMLItem& settings) const;
    // With the editor lock held, for loading with both, and behind the parameters that modulators move.
    // Records that can't be read begin anew.
    void Store(const RStoreContext& context);
    void StoreControllers(const RStoreContext& context);  // the rows of MIDI controllers and notes alone
    // The switches above them. They go with presets and songs, and all slots share them.
    void StoreControllerSwitches(const RStoreContext& context);
    // Rows of controllers that are off get the multiparameters that have a name, for when the user switches
    // them on. With both locks held.
    void AssignDefaultMultiParameterControllers();

    // --- For those that it consists of --------------------------------------------------------------------
    // Before one of them learns, with both locks held.
    void BeginToLearn();
    // With the data lock held. For the moment, it lasts until a step in which no modulator moves the
    // parameter any more: then what the user has set counts again.
    void MoveParameter(int32_t parameter, double value, bool isForNow) noexcept;
    // The modulator has stopped, and what it has moved stays there.
    void LeaveTargets(const RLFO& modulator) noexcept;

    RAudioPlugin& plugin;
    RSynchronizer& editorLock;
    RSynchronizer& dataLock;

    std::array<RLFO, modulatorCount> modulators;
    std::array<RMultiParameter, multiParameterCount> multiParameters;
    RMIDIControllers midi;

private:
    void ReleaseParameters() noexcept;
    int32_t FindOfMovedMultiParameter(int32_t parameter, const std::vector<size_t>& order) const;
    bool IsLearning() const noexcept;
    void LookAtParameters();
    double GetValueBefore(int32_t parameter, double value) const;
    template <class Work>
    void ForEachInput(const Work& work) const;
    template <class Work>
    void ForEachContainer(const Work& work);
    template <class Record>
    bool IsNew(Record& record);
    template <class Record>
    void CopyRecord(Record& record, const RString& kind);
    template <class Record>
    void PasteRecord(Record& record, const RString& kind);

    // Those that modulators have moved for the moment, and how it is with each parameter.
    enum class Hold : uint8_t { None, Old, New, Left };
    std::vector<int32_t> held;
    std::vector<Hold> holds;

    std::atomic<int32_t> moveCount = 0;
    // While something learns: the parameters as the user saw them last, and before that. On the GUI thread.
    std::array<std::vector<double>, 2> seen;

    RChannelLayout layout;
    double sampleRate = 0;
    RLFO::PhaseGroups phaseGroups;

    // The sound since the last step began. Only what moves hears it.
    static constexpr int32_t longestStep = 256;
    struct {
        std::vector<float> memory;
        std::array<float*, RChannelLayout::maximalChannelCount> channels{};
        int32_t frames = 0;
    } heard;
    std::array<RLatencyLine, RChannelLayout::maximalChannelCount> lines;  // on the way there
    int32_t latency = 0;
    int32_t framesToSound = 0;
    bool isMoving = false;
};
