#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "foundation/events/REvent.h"
#include "foundation/texts/RString.h"
#include "foundation/texts/RStringList.h"
#include "platform/RLock.h"
#include "plugin/RAudioPluginAdapter.h"
#include "plugin/midi/RHeldNotes.h"
#include "plugin/midi/RMIDIProcessor.h"
#include "plugin/parameters/RHostParameters.h"
#include "plugin/parameters/RParameterNotifier.h"
#include "plugin/processing/RProcessingEntry.h"
#include "values/RStoreContext.h"

// The plug-in as its host sees it, whatever the host's format: parameters, sound, MIDI and state. The
// wrappers in hosts/ call it, and the classes in adapter/ derive from it and supply the effect.
//
// A host may call any function on any thread, in any order, with any arguments. This class validates all of
// them (values, samples, notes) and sets the thread's floating-point mode; all other code relies on that.
//
// Its locks are taken in this order, and before those of the modulators. The host is notified after all of
// them have been released.
//
//     processingGate  is held to prepare the processing or to load settings. The audio thread only tries it,
//                     and outputs silence if another thread holds it. Only a render to a file waits.
//     editorLock      is held to read or change the settings, so that editors needn't wait for a block.
//     dataLock        is held during each block, and to change what the sound uses.
class RAudioPlugin : public REventTarget,
                     public RMIDIProcessor,
                     public RAutomationReceiver,
                     protected REffectProcessing {
public:
    using AutomationAdapter = RAutomationAdapter;

    RAudioPlugin() {
        Connect(timeline);
        timeline.Connect(heldNotes);
    }

    // --- Properties --------------------------------------------------------------------------------------
    const RString& GetProductName() const noexcept { return productName; }
    const RString& GetVendorName() const noexcept { return vendorName; }
    bool ReceivesMIDI() const noexcept { return receivesMIDI; }
    bool SendsMIDI() const noexcept { return sendsMIDI; }
    // One name for each channel, group by group: the main group first, then the side-chains.
    const RStringList& GetInputChannelNames() const noexcept { return inputChannelNames; }
    const RStringList& GetOutputChannelNames() const noexcept { return outputChannelNames; }
    int32_t GetGroupChannels() const noexcept { return defaultGroupChannels; }  // 2, or 8 for surround
    // For hosts that only support stereo: keeps no more than this many channel names, and changes the number
    // of channels in each group.
    void LimitChannelNames(int32_t inputs, int32_t outputs, int32_t groupChannels);

    // --- The host ----------------------------------------------------------------------------------------
    // The adapter must outlive the plug-in. The format name is "VST" or "VST3".
    void SetHostAdapter(RAudioPluginAdapter* adapter, const RString& formatName);
    const RString& GetHostFormatName() const noexcept { return hostFormatName; }

    // The host's interface to the plug-in window: see RAudioPluginEditor.h.
    class REditor;
    // Asks the host for another editor size, in pixels. Returns false if it can't be changed.
    bool ChangeEditorSize(int32_t width, int32_t height);
    // Called before each large change, such as loading. The host should set parameters only after the result
    // has been destroyed, because some of them would wait for the change, even on the audio thread.
    std::function<std::shared_ptr<void>()> postponeHostChanges = [] { return nullptr; };

    // The host's transport state. The host sets it before each block, on the audio thread.
    bool FollowsHostTime() const noexcept { return followsHostTime; }
    void SetTransport(const RTransport& transport) noexcept { song.Follow(transport); }

    // --- Parameters --------------------------------------------------------------------------------------
    // Parameters are numbered from 0 and have values from 0 to 1. Any thread may call these functions. If
    // there is no parameter with the index, setters do nothing, and getters return 0 or an empty text.
    int32_t GetParameterCount() const noexcept { return parameters.Count(); }
    void SetParameter(int32_t index, double value) noexcept;
    void SetParameterIfChanged(int32_t index, double value) noexcept;
    // Adds a point of host automation to the next block. Call on the audio thread, before the block. The
    // sound gets there on a straight line from the last point (see RTimeline). Switches and choices jump.
    void SetParameterAt(int32_t frame, int32_t index, double value) {
        timeline.AddPoint(frame, index, value, GetParameterType(index) != RParameterType::Float);
    }
    // Call after setting many parameters at once, as a preset does. They don't glide in the next block.
    void SkipGlides() noexcept { changedParameters.AddAll(); }
    // Sends notes, controllers, aftertouch and pitch bend to the receiver at their exact frames within the
    // block, with the data lock held. Notes include the number of held notes. Before each event, the part of
    // the sound that depends on the receiver is computed up to that frame (REffectProcessing::PlayUntilNow);
    // -1: no part depends on it. All other MIDI arrives before the block and without a lock, as everything
    // does for a processor that is connected directly to this plug-in.
    void ConnectWithinBlock(RMIDIProcessorBase& receiver, uint16_t channels = allChannels,
                            int32_t soundPart = -1) {
        heldNotes.Connect(receiver, channels, [this, soundPart] { PlayPartUntilNow(soundPart); });
    }
    // Ends all held notes when the next block begins, for hosts that don't send the note-offs. Any thread.
    void EndAllNotes() noexcept { timeline.EndAllNotes(); }
    // Call with the data lock held. While a block is processed, the value applies from the current frame on.
    void MoveParameter(int32_t index, double value) noexcept;
    // For modulators, in each step of a block: moves a parameter temporarily. The sound and the controls
    // follow, but the set value stays as it is, and applies again after EndModulation. Hold the data lock.
    void ModulateParameter(int32_t index, double value) noexcept;
    void EndModulation(int32_t index) noexcept;
    double GetParameter(int32_t index) const noexcept;  // the value that was set
    double GetCurrent(int32_t index) const noexcept;    // the value in effect now, including modulation
    RString GetParameterName(int32_t index) const;
    RString GetParameterID(int32_t index) const;  // "Band 1 - Tap 1 - Feedback", as in stored settings
    RString GetParameterValueName(int32_t index) const;
    RString GetParameterValueNameFrom01(int32_t index, double value) const;
    // If the text can't be parsed, ParseParameterValueName returns the set value, and ReadValueText
    // returns false and leaves `value` unchanged.
    double ParseParameterValueName(int32_t index, const RString& text) const;
    bool ReadValueText(int32_t index, const RString& text, double& value) const;
    RString GetParameterUnitsName(int32_t index) const;
    RParameterType GetParameterType(int32_t index) const noexcept;
    double GetParameterDefaultValue(int32_t index) const noexcept;
    RHostParameters& GetParameters() noexcept { return parameters; }
    const RHostParameters& GetParameters() const noexcept { return parameters; }
    RParameterNotifier& GetParameterNotifier() noexcept { return notifier; }

    // Changes many parameters at once. `change` runs with the editor lock and the data lock held. Afterwards
    // the host is notified of the parameters whose values differ. Call without any lock.
    void ChangeParameters(const std::function<void()>& change);
    std::vector<double> GetUserValues() const;  // the set values, by parameter index

    // Call when the plug-in or its user has changed a parameter. Tells the host, and modulators that learn.
    void SendAutomation(int32_t index, double value) override;
    // For modulators that write automation. Tells only the host, and is no edit by the user.
    void WriteAutomation(int32_t index, double value);
    // Call when the user takes hold of a control and when it is released, so that the host treats everything
    // in between as one change. On the GUI thread.
    void BeginEdit();
    void EndEdit();
    // Call when the user has changed something that songs store but hosts have no parameter for. Any thread.
    void MarkEdited() noexcept;
    // Tells the host that there is something to save, once no such change has followed for
    // `restMilliseconds`, so that typing or drawing counts as one change. Call on the GUI thread, without any
    // lock. The host may delete the plug-in during the call.
    void ReportEdit(int32_t restMilliseconds);
    // Returns false for the parameters of an effect whose band is not in use.
    virtual bool IsParameterActive(int32_t) const { return true; }

    // --- Sound -------------------------------------------------------------------------------------------
    // Ignores rates below 100 Hz and counts below 0 (unset). A new rate takes effect with InitProcessing.
    void SetSampleRate(double rate) noexcept;
    void SetChannelCounts(int32_t inputs, int32_t outputs);
    // Prepares the processing again. Call after changing anything that it depends on. Takes all locks, so
    // don't call it on the audio thread during a block.
    virtual void InitProcessing();
    // For a host that stops and starts again: clears all sound when the next block begins, fast. Any thread.
    void RequestReset() noexcept { entry.RequestReset(); }
    // Turn this on while the output is written to a file. Blocks then wait for other threads that change
    // settings. In live playback, such a block is silent instead.
    void SetRendering(bool isOn) noexcept { isRendering = isOn; }
    // Ends all sound at the user's request, and reports the latency to the host again.
    void Panic();

    // Call on any thread.
    int32_t GetHostLatency() const noexcept { return entry.GetLatency(); }  // in frames of the host
    int32_t GetHostTailSize() const;                                        // likewise; -1: unknown

    // Processes one block of the host, on its audio thread. The tables hold groups of 8 channel pointers,
    // which are null where the host gave no buffer. Inputs are never written to. With `replacing`, the
    // outputs are always overwritten, even if something fails; otherwise the result is added to them.
    static constexpr int32_t groupStride = RChannelLayout::groupStride;
    static constexpr int32_t maximalGroupCount = RChannelLayout::maximalGroupCount;
    void ProcessHostBuffers(const float* const* inputs, float* const* outputs, int32_t frames,
                            bool replacing) noexcept;

    void SetBypass(bool isOn) noexcept { entry.SetBypass(isOn); }
    void ChangeBypass(bool isOn);  // by the user; also tells the host
    bool IsBypassed() const noexcept { return entry.IsBypassed(); }

    RProcessingChoices GetProcessingChoices() const;
    void SetProcessingChoices(const RProcessingChoices& newChoices);
    // Returns the factor that makes the output as loud as the input, or 0 if nothing has been played yet.
    double GetAutoGain() const noexcept { return entry.GetAutoGain(); }
    // Turn this on to measure that factor even if the user has switched the automatic gain off. Meanwhile the
    // gain is applied, but the user's choice stays as it is.
    void MeasureAutoGain(bool isOn);
    // Moves that factor into the output gain for good. Returns false if there is no parameter for it, or if
    // nothing has been played yet.
    virtual bool ApplyAutoGain() { return false; }

    // Posted to the GUI thread, for editors, when something other than parameters has changed.
    REvent<ROnNotifyParams> settingsChanged;

    // --- State -------------------------------------------------------------------------------------------
    // Saves or loads the whole plug-in. Saving doesn't affect the sound. Returns false or throws on failure;
    // if a document can't be loaded, the current state stays as it was.
    virtual bool Store(const RStoreContext&) { return true; }

protected:
    // --- Overridden by derived classes, besides REffectProcessing ---------------------------------------
    // Called with all locks held: prepares the effect processing for the current layout and sample rate.
    virtual void PrepareEffectProcessing() {}
    virtual int32_t GetLatency() const { return 0; }    // of the effect processing, in its own frames
    virtual int32_t GetTailSize() const { return -1; }  // likewise; -1: unknown. On any thread
    // Does pending work that needs the locks. Called on the audio thread before each block, without any lock.
    virtual void PerformPending() {}

    // Makes the names for stereo or surround channels. Input groups after the first one are side-chains.
    void SetChannelNames(int32_t inputGroups, bool isSurround);

    // Forgets an edit that hasn't been reported yet (MarkEdited), because the host loads something else.
    void ForgetEdit() noexcept { editedMilliseconds = notEdited; }

    // Call with the data lock held, when the effect processing has taken over the automatic gain.
    void HandOverAutoGain() noexcept { entry.HandOverAutoGain(); }

    bool IsRendering() const noexcept { return isRendering; }
    const RChannelLayout& GetChannelLayout() const noexcept { return entry.GetSetup().layout; }
    double GetProcessingRate() const noexcept;

    // Makes a large change, such as loading, with all locks held; meanwhile the host gets silence. Then
    // prepares the processing again, which ends all echoes, and tells the host what it has to know. A change
    // within another one leaves that to the outer one.
    void ChangeSettings(const std::function<void()>& change);
    // Creates what the next setup needs, if that takes long, without a lock and before ChangeSettings. The
    // returned function swaps it in during the change. The replaced objects are deleted together with that
    // function, after the locks have been released.
    using Swap = std::function<void()>;
    virtual Swap MakeReady(const RProcessingSetup& next);
    RProcessingSetup MakeSetup(const RProcessingChoices& newChoices) const;
    // Call when GetLatency returns a new value and nothing else has changed. Don't call with a lock held.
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

    RProcessingChoices choices;  // changed with all locks held, read with the editor lock or the data lock
    RHostParameters parameters{this};
    RParameterNotifier notifier{parameters};

private:
    void PlayPartUntilNow(int32_t part);  // if a block is being processed
    template <class Change>
    void ChangeNow(int32_t index, const Change& change) noexcept;  // at the current frame of a block
    int32_t CountHostChannels() const noexcept;                    // in one group
    void PrepareProcessing();
    void ReportLatency();
    bool IsNewValue(int32_t index, double value) const noexcept;
    bool MoveTowards(int32_t index, double value, double fraction) noexcept;

    RChangedParameters changedParameters;
    RTimeline timeline{std::bind_front(&RAudioPlugin::MoveTowards, this)};
    RHeldNotes heldNotes;
    RParameterGlides glides{changedParameters};
    RProcessingEntry entry{*this, glides, song, timeline};
    std::atomic<bool> isRendering = false;
    bool isInBlock = false;  // guarded by the data lock
    std::atomic<double> hostSampleRate = 44100;
    std::atomic<int32_t> hostInputChannels = -1;  // -1: the host hasn't set it yet
    std::atomic<int32_t> hostOutputChannels = -1;
    std::atomic<int32_t> reportedLatency = 0;
    static constexpr int64_t notEdited = -1;
    std::atomic<int64_t> editedMilliseconds = notEdited;  // time of the last unreported edit
    bool isChangingSettings = false;                      // guarded by the gate
    bool isMeasuringAutoGain = false;                     // likewise
    bool isPrepared = false;  // likewise; false if memory ran out: the output is silent then

    RAudioPluginAdapter* hostAdapter = nullptr;
    RString hostFormatName;
};
