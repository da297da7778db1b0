#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/events/REvent.h"
#include "modulators/RLFO.h"
#include "modulators/RMIDIControllers.h"
#include "modulators/RMultiParameter.h"
#include "plugin/RAudioPlugin.h"

// Everything that moves the parameters of one plug-in besides its user and its host: four modulators, four
// multiparameters, and rows of MIDI controllers and notes.
//
//     RModulation modulation{plugin, editorLock, dataLock};
//     modulation.AddParameters();
//     modulation.Prepare(layout, sampleRate);
//     length = modulation.Move(time, 32);   // before each step of the sound
//     modulation.Receive(inputs, length);   // the sound of this step
class RModulation {
public:
    static constexpr int32_t modulatorCount = 4;
    static constexpr int32_t multiParameterCount = 4;

    // The locks of the plug-in. They are always taken in this order.
    RModulation(RAudioPlugin& modulatedPlugin, RSynchronizer& pluginEditorLock,
                RSynchronizer& pluginDataLock);
    RModulation(const RModulation&) = delete;
    RModulation& operator=(const RModulation&) = delete;

    void AddParameters();  // hundreds of them

    // --- With the data lock held --------------------------------------------------------------------------
    void Prepare(const RChannelLayout& newLayout, double newSampleRate);  // allocates
    // Call on the audio thread. Moves the parameters according to the sound since the last call. So it needs
    // no future sound, and the length of the host's blocks makes no difference. Returns the frames until the
    // next call, at most `maximalFrames`; 0: nothing moves.
    int32_t Move(const RHostTime& time, int32_t maximalFrames);
    // Receives the sound from there on, in one or several parts. RChannelLayout describes the table.
    void Receive(const float* const* inputs, int32_t frames) noexcept;
    // Clears the sound and the time, and releases the moved parameters. Call before a block, when the host
    // starts anew.
    void Restart() noexcept;

    // Sends the parameter values that modulators write as automation. On the audio thread, without any lock.
    template <class Send>
    void SendWrittenAutomation(const Send& send) {
        for (RLFO& modulator : modulators)
            if (modulator.TakeWrittenAutomation())
                send(modulator.GetAutomatedIndex(), modulator.settings.Get(RLFOSettings::AutomatedValue));
    }

    // --- For the user -------------------------------------------------------------------------------------
    // Runs `change` with both locks held, so it may change anything here. Then notifies editors, and the host
    // of all parameters whose values differ.
    void Change(const std::function<void()>& change);
    REvent<ROnNotifyParams> changed;  // on the GUI thread: targets may have changed

    // Save or load a part of the settings: for presets, the clipboard or undo. `store` transfers this part to
    // or from an item. If loading fails, it throws and changes nothing.
    using StorePart = std::function<void(const RStoreContext& context)>;
    void Save(RXMLItem& settings, const StorePart& store);
    void Load(RXMLItem& settings, const StorePart& store);

    // Moves the settings of a multiparameter to another one. Those in between move by one.
    void MoveMultiParameter(int32_t from, int32_t to);

    // Call when the user has moved a parameter to this value.
    void LearnParameterChange(int32_t parameter, double value);

    // If this is off, no modulator runs, and the values that the user has set apply.
    RAtomicValue<bool> areModulatorsEnabled = true;
    void DisableModulators();  // turns off each modulator, but not this switch; see RLFO::Disable

    // Use the system's clipboard, also between plug-ins. If its contents don't fit, pasting throws and leaves
    // everything as it was.
    void Copy(RLFO& modulator);
    void Copy(RMultiParameter& multiParameter);
    void Paste(RLFO& modulator);
    void Paste(RMultiParameter& multiParameter);

    // Call before taking the locks to load settings: does what takes longer than the sound can wait.
    void PrepareToLoad(const RXMLItem& settings) const;
    // Called with the editor lock held, for loading with both, after the parameters that modulators move have
    // been loaded. Records that can't be read are reset.
    void Store(const RStoreContext& context);
    void StoreControllers(const RStoreContext& context);  // the rows of MIDI controllers and notes alone
    // Assigns the first multiparameter, and all that have a name, to controller rows that are off, for when
    // the user turns them on. Call with both locks held.
    void AssignDefaultMultiParameterControllers();

    // --- For modulators and multiparameters ----------------------------------------------------------------
    // Call before one of them learns, with both locks held.
    void PrepareToLearn();
    // Call with the data lock held. With `isTemporary`, the value applies until a step in which no modulator
    // moves the parameter. Then the value that the user has set applies again.
    void MoveParameter(int32_t parameter, double value, bool isTemporary) noexcept;
    // Lets the targets of a modulator stay where it has moved them: until the next step, or for good.
    void KeepTargetValues(const RLFO& modulator, bool isTemporary) noexcept;

    RAudioPlugin& plugin;
    RSynchronizer& editorLock;
    RSynchronizer& dataLock;

    std::array<RLFO, modulatorCount> modulators;
    std::array<RMultiParameter, multiParameterCount> multiParameters;
    RMIDIControllers midi;

private:
    void ReleaseParameters() noexcept;
    bool IsLearning() const noexcept;
    void RememberParameterValues();
    double GetValueBefore(int32_t parameter, double value) const;
    template <class Work>
    void ForEachInput(const Work& work) const;
    template <class Work>
    void ForEachContainer(const Work& work);
    template <class Record>
    bool HasDefaultSettings(Record& record);
    template <class Record>
    void CopyRecord(Record& record, const RString& kind);
    template <class Record>
    void PasteRecord(Record& record, const RString& kind);

    // The parameters that modulators have moved temporarily, and the state of each parameter.
    enum class ModulationState : uint8_t { None, Old, New, Kept };
    std::vector<int32_t> modulatedParameters;
    std::vector<ModulationState> modulationStates;
    // True while KeepTargetValues runs. A multiparameter then moves its targets again, but they must stay
    // where they are, because another modulator may have moved them last.
    bool isKeepingValues = false;

    // While something learns: the last two snapshots of all parameter values. On the GUI thread.
    std::array<std::vector<double>, 2> snapshots;

    RChannelLayout layout;
    double sampleRate = 0;
    RLFO::PhaseGroups phaseGroups;

    // The sound since the last step began. Only recorded while something moves.
    static constexpr int32_t longestStep = 256;
    struct {
        std::vector<float> memory;
        std::array<float*, RChannelLayout::maximalChannelCount> channels{};
        int32_t frames = 0;
    } received;
    bool isMoving = false;
};
