#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/events/REvent.h"
#include "foundation/texts/RString.h"
#include "foundation/texts/RStringList.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "platform/RLock.h"
#include "plugin/RAudioPluginAdapter.h"
#include "plugin/midi/RHeldNotes.h"
#include "plugin/midi/RMIDIProcessor.h"
#include "plugin/parameters/RHostParameters.h"
#include "plugin/parameters/RParameterDisplay.h"
#include "plugin/processing/RProcessingEntry.h"
#include "values/RStoreContext.h"

// The plug-in as its host sees it, whatever the host's format: parameters, sound, MIDI, state. The two doors
// (hosts/vst2, hosts/vst3) drive it; the classes of adapter/ derive from it and fill in what it carries.
//
// A host may call on any thread and in any order, with anything: what comes in passes a gate here (values,
// samples, notes, the floating-point settings of the thread), and nothing behind doubts again.
//
// Locks, in this order: the processing gate, the editor lock, the data lock, then those of the modulators.
// The audio thread only tries the gate, and gives silence when somebody else has it. The host is told of
// anything after all of them are released.
class RAudioPlugin : public REventTarget,
                     public RMIDIProcessor,
                     public RAutomationReceiver,
                     protected RCarriedProcessing {
public:
    using AutomationAdapter = RAutomationAdapter;

    RAudioPlugin() {
        Connect(timeline);
        timeline.Connect(heldNotes);
    }

    // --- What it is --------------------------------------------------------------------------------------
    const RString& GetProductName() const noexcept { return productName; }
    const RString& GetVendorName() const noexcept { return vendorName; }
    bool ReceivesMIDI() const noexcept { return receivesMIDI; }
    bool SendsMIDI() const noexcept { return sendsMIDI; }
    // One name for each channel, group after group: the main group first, then the side-chains.
    const RStringList& GetInputChannelNames() const noexcept { return inputChannelNames; }
    const RStringList& GetOutputChannelNames() const noexcept { return outputChannelNames; }
    int32_t GetGroupChannels() const noexcept { return defaultGroupChannels; }  // 2, or 8 for surround
    // For hosts that know stereo only: leaves out the names beyond so many.
    void LimitChannelNames(int32_t inputs, int32_t outputs, int32_t groupChannels);

    // --- Its host ----------------------------------------------------------------------------------------
    // The adapter outlives the plug-in. The name is "VST" or "VST3".
    void SetHostAdapter(RAudioPluginAdapter* adapter, const RString& formatName);
    const RString& GetHostFormatName() const noexcept { return hostFormatName; }

    // What the host has of the plug-in's window: see RAudioPluginEditor.h.
    class REditor;
    // The editor wants another size, in pixels. False when it can't have it.
    bool ChangeEditorSize(int32_t width, int32_t height);

    // The host's song. Set before a block, on its thread.
    using Transport = RTransport;
    bool FollowsHostTime() const noexcept { return followsHostTime; }
    void SetTransport(const Transport& transport) noexcept { song.Follow(transport); }

    // --- Parameters --------------------------------------------------------------------------------------
    // Numbered from 0, with values from 0 to 1. On any thread. A number without a parameter does nothing and
    // answers 0 or an empty text.
    int32_t GetParameterCount() const noexcept { return parameters.Count(); }
    void SetParameter(int32_t index, double value) noexcept;
    void SetParameterIfChanged(int32_t index, double value) noexcept;
    // On the audio thread, before a block: a point of the host's automation. The sound gets there on a
    // straight line from the last one, see RTimeline. Switches and choices jump.
    void SetParameterAt(int32_t frame, int32_t index, double value) {
        timeline.AddPoint(frame, index, value, GetParameterType(index) != RParameterType::Float,
                          GetLead(index));
    }
    // Likewise, when the host sets a value where the next block begins, and may ask for it at once: the
    // parameter has it from now on, and the sound when it gets there.
    void SetParameterWithBlock(int32_t index, double value) noexcept;
    // What the parameters have now counts, and no longer what is on its way to them. On any thread.
    void DropAutomation() noexcept { changedParameters.AddAll(); }
    // No block follows to take automation where it leads. On the audio thread, or while none plays.
    void FinishAutomation() {
        const RSynchronizerLock data(dataLock);
        timeline.ApplyValues();
    }
    // Who is connected to it instead of the plug-in hears MIDI within the block, at its frames, and knows
    // which notes are held. With the data lock held. The part of the sound that depends on the receiver
    // plays until there first (RCarriedProcessing::PlayUntilNow); -1: none does.
    void ConnectWithinBlock(RMIDIProcessorBase& receiver, uint16_t channels = allChannels,
                            int32_t soundPart = -1) {
        heldNotes.Connect(receiver, channels, [this, soundPart] { PlayPartUntilNow(soundPart); });
    }
    // Notes whose end the host does not tell have ended. On any thread: the next block begins with that.
    void EndAllNotes() noexcept { timeline.EndAllNotes(); }
    // With the data lock held. While a block is processed, the value counts from the present frame on.
    void MoveParameter(int32_t index, double value) noexcept;
    // Modulators move it for the moment, in each step of a block: that is heard and shown, while the
    // parameter stays what it was set to. When they end, that counts again. With the data lock held.
    void ModulateParameter(int32_t index, double value) noexcept;
    void EndModulation(int32_t index) noexcept;
    double GetParameter(int32_t index) const noexcept;  // what it was set to
    double GetCurrent(int32_t index) const noexcept;    // what is heard
    RString GetParameterName(int32_t index) const;
    RString GetParameterID(int32_t index) const;  // "Band 1 - Tap 1 - Feedback", which stored settings use
    RString GetParameterValueName(int32_t index) const;
    RString GetParameterValueNameFrom01(int32_t index, double value) const;
    // The present value when the text means nothing, or false and no change.
    double ParseParameterValueName(int32_t index, const RString& text) const;
    bool ReadValueText(int32_t index, const RString& text, double& value) const;
    RString GetParameterUnitsName(int32_t index) const;
    RParameterType GetParameterType(int32_t index) const noexcept;
    double GetParameterDefaultValue(int32_t index) const noexcept;
    RHostParameters& GetParameters() noexcept { return parameters; }
    const RHostParameters& GetParameters() const noexcept { return parameters; }
    RParameterDisplay& GetParameterDisplay() noexcept { return display; }

    // For whatever changes many of them. It runs with the editor lock and the data lock held, and afterwards
    // the host hears of those that have another value. The caller holds no lock.
    void ChangeParameters(const std::function<void()>& change);
    std::vector<double> GetUserValues() const;  // by number

    // The plug-in or its user changed a parameter: tells the host, and whoever learns from it.
    void SendAutomation(int32_t index, double value) override;
    // The user holds a control until the end, so that it is one change for the host. On the GUI thread.
    void BeginEdit();
    void EndEdit();
    // The user has changed something that songs keep and the host knows no parameter of. On any thread.
    void NoteEdit() noexcept;
    // Tells the host that there is something to save, once the user has rested for so long: what he types or
    // draws is one change. On the GUI thread, without any lock. The host may delete the plug-in then.
    void ReportEdit(int32_t restMilliseconds);
    // False for those of an effect whose band is not in use.
    virtual bool IsParameterActive(int32_t) const { return true; }

    // --- Sound -------------------------------------------------------------------------------------------
    // Rates below 100 Hz and counts below 0 (unset) change nothing. InitProcessing takes the rate over.
    void SetSampleRate(double rate) noexcept;
    void SetChannelCounts(int32_t inputs, int32_t outputs);
    // After anything that processing is set up for has changed. Takes the locks; not on the audio thread
    // while it processes.
    virtual void InitProcessing();
    // Forgets all sound, fast; for a host that stops and starts again. On any thread: the next block does it.
    void RequestReset() noexcept { entry.RequestReset(); }
    // For a reset between two renders: then the old sound does not fade out either.
    void ForgetPast() noexcept { entry.ForgetPast(); }
    // What comes is written to a file. Nobody hears it now, so it waits for everything that on a stage would
    // come later.
    void SetRendering(bool isOn) noexcept { isRendering = isOn; }
    bool IsRendering() const noexcept { return isRendering; }
    // When the user has had enough of a sound: all of it ends, and the host is told the latency once more.
    void Panic();

    // On any thread.
    int32_t GetHostLatency() const noexcept { return entry.GetLatency(); }  // in frames of the host
    int32_t GetHostTailSize() const;                                        // likewise; -1: unknown

    // One block of the host, on its audio thread. A table holds groups of 8 pointers, null where the host
    // gave nothing; inputs are never written to. With `replacing` the outputs are written whatever happens,
    // else the result is added to them.
    static constexpr int32_t groupStride = RChannelLayout::groupStride;
    static constexpr int32_t maximalGroupCount = RChannelLayout::maximalGroupCount;
    void ProcessHostBuffers(const float* const* inputs, float* const* outputs, int32_t frames,
                            bool replacing) noexcept;

    void SetBypass(bool isOn) noexcept { entry.SetBypass(isOn); }
    // On the audio thread, before a block: it counts from this frame on.
    void SetBypassAt(int32_t frame, bool isOn) { entry.SetBypassAt(frame, isOn); }
    void ChangeBypass(bool isOn);  // by the user: the host hears of it
    bool IsBypassed() const noexcept { return entry.IsBypassed(); }

    using ProcessingChoices = RProcessingChoices;
    ProcessingChoices GetProcessingChoices() const;
    void SetProcessingChoices(const ProcessingChoices& newChoices);
    // The factor that made the output as loud as the input when that last had sound.
    double GetAutoGain() const noexcept { return entry.GetAutoGain(); }
    // Takes that over for good. False when there is no parameter for it, or nothing was heard yet.
    virtual bool ApplyAutoGain() { return false; }

    // For an editor, on the GUI thread: something besides parameters is new.
    REvent<ROnNotifyParams> settingsChanged;

    // --- State -------------------------------------------------------------------------------------------
    // The whole plug-in, in both directions. Saving changes nothing that one hears. False, or an exception,
    // when it failed: a document that cannot be loaded leaves the present state as it was.
    virtual bool Store(const RStoreContext&) { return true; }

protected:
    // --- What derived classes fill in, besides RCarriedProcessing ----------------------------------------
    // With all locks held: prepares what is carried for the layout and the rate that hold now.
    virtual void PrepareCarriedProcessing() {}
    virtual int32_t GetLatency() const { return 0; }    // of what is carried, in frames of the processing
    virtual int32_t GetTailSize() const { return -1; }  // likewise; -1: unknown. On any thread
    // So many frames of the host earlier than others a parameter has to move, since the sound follows it
    // late.
    virtual int32_t GetLead(int32_t /*index*/) const noexcept { return 0; }
    // On the audio thread before each block, without any lock: what could not wait for another thread. A
    // block of the host goes on at this frame, and is to end where the next such thing is due; INT32_MAX:
    // nowhere.
    virtual int32_t PerformPending(int32_t /*frame*/) { return INT32_MAX; }

    // For a host with stereo or with surround channels. One input group is the main one, the others are
    // side-chains.
    void SetChannelNames(int32_t inputGroups, bool isSurround);

    // What the user has changed is gone: the host loads something else.
    void ForgetEdit() noexcept { editedMilliseconds = notEdited; }

    // With the data lock held: the carried processing has taken over so much of the automatic gain.
    void HandOverAutoGain(double factor) noexcept { entry.HandOverAutoGain(factor); }

    const RChannelLayout& GetChannelLayout() const noexcept { return entry.GetSetup().layout; }
    double GetProcessingRate() const noexcept;

    // Changes much at once, as loading does: with all locks held, so that meanwhile the host gets silence.
    // Then everything is prepared anew, which ends all echoes, and the host is told what it has to know.
    // Within another such change the outer one does that.
    void ChangeSettings(const std::function<void()>& change);
    // What such a change needs and takes long to make is made before, without a lock. The swap puts it in
    // place within the change, and what it replaces goes together with the swap, after the locks.
    using Swap = std::function<void()>;
    virtual Swap MakeReady(const RProcessingSetup& next);
    RProcessingSetup MakeSetup(const ProcessingChoices& wanted) const;
    // When GetLatency has a new answer and nothing else changed. Not with a lock held.
    void UpdateLatency();

    void GenerateMIDIEvent(int32_t frame, const std::array<uint8_t, 4>& message) override;

    mutable RLock processingGate;
    mutable RLock editorLock;
    mutable RLock dataLock;

    RString productName;
    RString vendorName = "Talvore";
    RStringList inputChannelNames;
    RStringList outputChannelNames;
    int32_t defaultGroupChannels = 2;
    bool receivesMIDI = false;
    bool sendsMIDI = false;
    bool followsHostTime = true;

    ProcessingChoices choices;  // with the data lock held
    RHostParameters parameters{this};
    RParameterDisplay display{parameters};

private:
    void PlayPartUntilNow(int32_t part);  // in a block
    template <class Change>
    void ChangeNow(int32_t index, const Change& change) noexcept;  // at the present frame of a block
    int32_t CountHostChannels() const noexcept;                    // of a group
    void PrepareProcessing();
    void ReportLatency();
    bool IsAnotherValue(int32_t index, double value) const noexcept;
    bool MoveTowards(int32_t index, double value, double part) noexcept;
    void HearSetValue(int32_t index, double value, bool isLast) noexcept;

    RChangedParameters changedParameters;
    RTimeline timeline{std::bind_front(&RAudioPlugin::MoveTowards, this),
                       [this](int32_t index) { return changedParameters.Has(index); },
                       std::bind_front(&RAudioPlugin::HearSetValue, this)};
    RHeldNotes heldNotes;
    RParameterGlides glides{changedParameters};
    RProcessingEntry entry{*this, glides, song, timeline};
    bool isInBlock = false;  // with the data lock held
    std::atomic<bool> isRendering = false;
    std::atomic<double> hostSampleRate = 44100;
    std::atomic<int32_t> hostInputChannels = -1;  // -1: the host has not told yet
    std::atomic<int32_t> hostOutputChannels = -1;
    std::atomic<int32_t> reportedLatency = 0;
    static constexpr int64_t notEdited = -1;
    std::atomic<int64_t> editedMilliseconds = notEdited;  // since the host was told last
    bool isChangingSettings = false;                      // with the gate held
    bool isPrepared = false;  // likewise; without memory it is not, and gives silence

    RAudioPluginAdapter* hostAdapter = nullptr;
    RString hostFormatName;
};
