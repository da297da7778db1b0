#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/threads/RSynchronizerLock.h"
#include "hosts/RHostEditor.h"
#include "platform/RLock.h"
#include "plugin/RAudioPlugin.h"
#include "streams/RMemoryStream.h"

// The host's channel pointers in the layout of the plug-in: the first channel of group g is entry 8 * g.
template <class Pointer>
using RChannelTable = std::array<Pointer, RAudioPlugin::groupStride * RAudioPlugin::maximalGroupCount>;

// The common part of the adapters for VST 2 and VST 3. It owns the plug-in. For everything else, the adapters
// call the plug-in directly.
class RHostBridge {
public:
    explicit RHostBridge(std::unique_ptr<RAudioPlugin> ownedPlugin);

    // Channels come in groups: the main one, then the side-chains.
    int32_t GetInputGroupCount() const { return CountGroups(plugin->GetInputChannelNames()); }
    int32_t GetOutputGroupCount() const { return CountGroups(plugin->GetOutputChannelNames()); }

    // Prepares the plug-in for another sample rate. Does nothing if a host sets the same one again.
    void SetSampleRate(double rate);

    // Call this before the host starts playback again. Clears the old sound and ends all notes.
    void Restart();

    // Returns the value of a parameter in a new instance, 0 to 1.
    float GetDefault(int32_t index) const noexcept { return defaults[static_cast<size_t>(index)]; }

    // Special arguments for SetParameter.
    static constexpr int32_t bypass = -1;       // as `index`: the bypass
    static constexpr int32_t immediately = -1;  // as `frame`: now
    // Sets a parameter for the host, on any thread. On the audio thread, `frame` can be one of the next
    // block. If settings are being loaded meanwhile, the change is applied afterwards.
    void SetParameter(int32_t index, double value, int32_t frame = immediately);
    // Makes parameter changes by other threads wait until the result is destroyed. The audio thread may be
    // one of them, so hold it only briefly.
    RSynchronizerLock HoldChanges() { return RSynchronizerLock(changesLock); }

    // Call this on the audio thread before a block. Values that the host doesn't report are below 0.
    void FollowSong(const RHostTime& time, double loopStart, double loopEnd, bool isPlaying);
    // Sets only the time in the song. Call this before MIDI that the host sends ahead of the block.
    void FollowTime(const RHostTime& time);

    // The state is a compressed XML document, the same for all formats.
    RSharedBuffer SaveState();
    bool LoadState(const void* bytes, int32_t size);  // returns false, or throws, if nothing was changed

    RHostEditor& GetEditor() noexcept { return editor; }

private:
    struct Change {
        int32_t index;
        double value;
    };

    int32_t CountGroups(const RStringList& names) const;
    void Apply(const Change& change);
    std::shared_ptr<void> PostponeChanges();
    void FinishLoading();

    RLock changesLock;
    int32_t loadingCount = 0;
    std::vector<Change> changesWhileLoading;
    std::vector<Change> changesToRepeat;

    std::unique_ptr<RAudioPlugin> plugin;  // deleted before the above, because it may still be loading
    std::vector<float> defaults;
    std::atomic<double> sampleRate = 0;

    RTransport song;
    double playedPosition = 0;  // of the last block in which the song played

    RHostEditor editor{*plugin};  // declared last, because it may call the others while it closes
};
