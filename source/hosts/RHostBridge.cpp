#include "hosts/RHostBridge.h"

#include <cmath>
#include <utility>

#include "streams/xml/RXMLItem.h"
#include "values/RStoreContext.h"

RHostBridge::RHostBridge(std::unique_ptr<RAudioPlugin> ownedPlugin) : plugin(std::move(ownedPlugin)) {
    const auto parameterCount = static_cast<size_t>(plugin->GetParameterCount());
    changesWhileLoading.reserve(parameterCount);
    changesToRepeat.reserve(parameterCount);
    defaults.reserve(parameterCount);
    for (int32_t index = 0; index < plugin->GetParameterCount(); ++index)
        defaults.push_back(static_cast<float>(plugin->GetParameter(index)));
    plugin->postponeHostChanges = [this] { return PostponeChanges(); };
}

int32_t RHostBridge::CountGroups(const RStringList& names) const {
    return names.Count() / plugin->GetGroupChannels();
}

void RHostBridge::SetSampleRate(double rate) {
    constexpr double highest = 2'000'000;  // memory grows with the rate, and no sound needs a higher one
    if (!(rate > 100 && rate < highest) || sampleRate.exchange(rate) == rate) return;
    plugin->SetSampleRate(rate);
    plugin->InitProcessing();
}

void RHostBridge::Restart() {
    plugin->EndAllNotes();
    plugin->RequestReset();
}

void RHostBridge::SetParameter(int32_t index, double value, int32_t frame) {
    {
        const RSynchronizerLock guard(changesLock);
        if (loadingCount > 0) {
            changesWhileLoading.push_back({index, value});
            return;
        }
    }
    if (frame == immediately || index == bypass)
        Apply({index, value});
    else
        plugin->SetParameterAt(frame, index, value);
}

void RHostBridge::Apply(const Change& change) {
    if (change.index == bypass)
        plugin->SetBypass(change.value > 0.5);
    else
        plugin->SetParameterIfChanged(change.index, change.value);
}

void RHostBridge::FollowSong(const RHostTime& time, double loopStart, double loopEnd, bool isPlaying) {
    constexpr double jump = 2;  // in quarter notes; no block is as long
    if (!plugin->FollowsHostTime()) return;
    song.time = time;
    song.loopStart = loopStart;
    song.loopEnd = loopEnd;
    song.hasJumped = isPlaying && time.position >= 0 && std::abs(time.position - playedPosition) > jump;
    song.isPlaying = isPlaying;
    if (isPlaying && time.position >= 0) playedPosition = time.position;
    plugin->SetTransport(song);
}

void RHostBridge::FollowTime(const RHostTime& time) {
    song.time = time;
    plugin->SetTransport(song);
}

RSharedBuffer RHostBridge::SaveState() {
    RXMLItem settings("settings");
    if (!plugin->Store(RStoreContext::Save(settings))) return nullptr;
    RMemoryStream stream;
    settings.SaveToCompressedStream(stream);
    return stream.GetBuffer();
}

bool RHostBridge::LoadState(const void* bytes, int32_t size) {
    if (!bytes || size <= 0) return false;

    // Hosts load the state of a project up to three times, and each loading would cut off the echoes. So an
    // unchanged state is not loaded again.
    const RSharedBuffer currentState = SaveState();
    if (currentState &&
        *currentState == std::string_view(static_cast<const char*>(bytes), static_cast<size_t>(size)))
        return true;

    RMemoryStream stream;
    stream.AttachBuffer(bytes, size);
    RXMLItem settings;
    constexpr int64_t largestSong = 16 << 20;  // uncompressed: a hundred times a song with eight slots
    if (!settings.LoadFromCompressedStream(stream, largestSong)) return false;

    const std::shared_ptr<void> postponed = PostponeChanges();
    return plugin->Store(RStoreContext::Load(settings));
}

// Keeps the changes that come in until the result is destroyed.
std::shared_ptr<void> RHostBridge::PostponeChanges() {
    const RSynchronizerLock guard(changesLock);
    ++loadingCount;
    return {this, [](RHostBridge* bridge) { bridge->FinishLoading(); }};
}

// Repeats the changes that came in during loading. If several loadings run at once, the last one to end does
// this. The loop is needed because more changes may come in meanwhile.
void RHostBridge::FinishLoading() {
    for (;;) {
        {
            const RSynchronizerLock guard(changesLock);
            if (loadingCount > 1 || changesWhileLoading.empty()) {
                --loadingCount;
                return;
            }
            changesToRepeat.swap(changesWhileLoading);
        }
        for (const Change& change : changesToRepeat)
            Apply(change);
        changesToRepeat.clear();
    }
}
