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

// The host's channels as the plug-in takes them: the first one of group g is entry 8 g.
template <class Pointer>
using RChannelTable = std::array<Pointer, RAudioPlugin::groupStride * RAudioPlugin::maximalGroupCount>;

// Between a door and its plug-in: what both doors do alike, whatever the format of their hosts. All the rest
// they ask of the plug-in itself.
class RHostBridge {
public:
    explicit RHostBridge(std::unique_ptr<RAudioPlugin> carried);

    // Channels come in groups: the main one, then the side-chains.
    int32_t GetInputGroupCount() const { return CountGroups(plugin->GetInputChannelNames()); }
    int32_t GetOutputGroupCount() const { return CountGroups(plugin->GetOutputChannelNames()); }

    // Prepares the plug-in for another rate. Hosts tell the same one again and again.
    void SetSampleRate(double rate);

    // What comes is written to a file, and belongs to nothing that was played before; nor does what is played
    // afterwards. Where a host does not tell, FollowSong finds out what it can.
    void SetRendering(bool isOn);
    // Before the host plays on: no sound from before is heard, and notes whose end it did not tell have
    // ended.
    void BeginAnew();

    // From 0 to 1, as a new instance has it.
    float GetDefault(int32_t index) const noexcept { return defaults[static_cast<size_t>(index)]; }

    // A change by the host, on any thread. It also holds when a state is being loaded meanwhile.
    static constexpr int32_t bypass = -1;  // in place of an index
    // On the audio thread, a frame of the next block can come with it.
    static constexpr int32_t atOnce = -1;  // in place of a frame
    // Likewise: it is heard from the first frame of the next block on, and the host may ask for it before.
    static constexpr int32_t withBlock = -2;
    void SetParameter(int32_t index, double value, int32_t frame = atOnce);
    // Until the result goes, changes by other threads wait. The audio thread is one of them, so be quick.
    RSynchronizerLock HoldChanges() { return RSynchronizerLock(changesLock); }

    // On the audio thread, before a block. What the host does not tell is below 0.
    void FollowSong(const RHostTime& time, double loopStart, double loopEnd, bool isPlaying);
    void FollowTime(const RHostTime& time);  // when nothing else is known yet

    // The state is a compressed XML document, the same for all formats.
    RSharedBuffer SaveState();
    bool LoadState(const void* bytes, int32_t size);  // false, or an exception, when it changed nothing

    RHostEditor& GetEditor() noexcept { return editor; }

private:
    struct Change {
        int32_t index;
        double value;
    };

    static constexpr double jump = 2;  // quarter notes; a block is shorter

    int32_t CountGroups(const RStringList& names) const;
    void Apply(const Change& change);
    void FinishLoading();
    bool IsFasterThanHeard() const;
    bool IsAnotherRender(const RHostTime& time) const;

    std::unique_ptr<RAudioPlugin> plugin;
    std::vector<float> defaults;
    std::atomic<double> sampleRate = 0;
    std::atomic<bool> isRendering = false;

    RLock changesLock;
    int32_t loadingCount = 0;
    std::vector<Change> changesWhileLoading;
    std::vector<Change> changesToRepeat;

    std::atomic<bool> hasBegunAnew = false;  // since the last block
    RAudioPlugin::Transport song;
    double playedPosition = 0;  // of the last block in which the song played
    struct {
        double playedSeconds = 0;  // since then, at the tempo of each block
        int64_t milliseconds = 0;
    } begun;  // when it last began anew, or jumped

    RHostEditor editor{*plugin};  // the last member: while it closes, it may still call
};
