#include "streams/audiofiles/RSampleBuffer.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

struct Format {
    const char* extension;
    void (*load)(RAudioSample& sample, RStream& stream);
};

// Files with an unknown extension are tried as each of these formats, in this order.
constexpr Format formats[] = {
    {"wav", RSampleBuffer::LoadWAV},   {"aif", RSampleBuffer::LoadAIFF}, {"raf", RSampleBuffer::LoadRAF},
    {"flac", RSampleBuffer::LoadFLAC}, {"mp3", RSampleBuffer::LoadMP3},
};

void LoadAs(const Format& format, RAudioSample& sample, const RString& path) {
    RStdFileStream stream(path, RFileMode::Read);
    format.load(sample, stream);
}

void LoadAsAny(RAudioSample& sample, const RString& path) {
    for (const Format& format : formats) {
        try {
            return LoadAs(format, sample, path);
        } catch (const RException&) {  // try the next format
        }
    }
    RThrow("Unknown audio format {0}.", path);
}

}  // namespace

void RSampleBuffer::LoadFile(RAudioSample& sample, const RString& path) {
    RString extension = RFile::GetExtension(path);
    if (extension.SubString(0, 3).EqualsNoCase("aif")) extension = "aif";  // aiff, aifc
    const auto format = std::ranges::find_if(formats, [&](const Format& candidate) {
        return extension.EqualsNoCase(RString::FromStaticText(candidate.extension));
    });

    RAudioSample loaded;
    if (format != std::end(formats))
        LoadAs(*format, loaded, path);
    else
        LoadAsAny(loaded, path);
    if (loaded.IsEmpty()) throw RException("Empty audio file.");
    sample.SwapSound(loaded);
}
