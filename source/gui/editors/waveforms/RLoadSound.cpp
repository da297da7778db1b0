#include "gui/editors/waveforms/RLoadSound.h"

#include "gui/dialogs/RFileDialog.h"
#include "gui/dialogs/RProgressWindow.h"
#include "gui/forms/RMessages.h"
#include "streams/RFile.h"
#include "streams/audiofiles/RSampleBuffer.h"

void RLoadSound(RControl& owner, const RString& title, const RUseSound& useSound) {
    const std::optional<RString> path = RAskFile(
        owner, {.name = "AudioFileAnalysis", .title = title, .filters = {{"Audio files", "wav;mp3;flac"}}});
    if (path) RLoadSoundFile(owner, *path, useSound);
}

void RLoadSoundFile(RControl& owner, const RString& path, const RUseSound& useSound) {
    using Sound = std::shared_ptr<RAudioSample>;
    RTry(owner, [&] {
        const Sound sound = [&] {
            RProgressWindow progress(owner, {.info = RFile::GetFileName(path), .canCancel = true});
            return progress.Run<Sound>([path](const auto&) { return RReadSound(path); });
        }();
        useSound(*sound, path);
    });
}

std::shared_ptr<RAudioSample> RReadSound(const RString& path) {
    auto sound = std::make_shared<RAudioSample>();
    RSampleBuffer::LoadFile(*sound, path);
    return sound;
}
