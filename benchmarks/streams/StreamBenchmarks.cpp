// The streams, compared with the library or the loop that does the same without them.
#include <zlib.h>

#include <sstream>
#include <string>

#include "Compare.h"
#include "streams/RMemoryStream.h"
#include "streams/RStreamTextReader.h"
#include "streams/RStreamTextWriter.h"
#include "streams/RZLibStream.h"

namespace {

// 1 MB of settings in the format of the plug-in.
const std::string& GetSettings() {
    static const std::string settings = [] {
        std::string text;
        for (int number = 0; text.size() < (1 << 20); ++number)
            text += "<parameter name=\"Delay " + std::to_string(number) + "\" value=\"" +
                    std::to_string(number / 7.0) + "\"/>\n";
        return text;
    }();
    return settings;
}

RMemoryStream Read(const std::string& bytes) {
    RMemoryStream stream;
    stream.AttachBuffer(bytes.data(), static_cast<int32_t>(bytes.size()));
    return stream;
}

std::string Compress(const std::string& text) {
    std::string packed(compressBound(text.size()), 0);
    uLongf length = packed.size();
    compress2(reinterpret_cast<Bytef*>(packed.data()), &length, reinterpret_cast<const Bytef*>(text.data()),
              text.size(), 9);
    packed.resize(length);
    return packed;
}

void PackText(benchmark::State& state) {
    const std::u16string text(GetSettings().begin(), GetSettings().end());
    Compare(
        state, "compress2",
        [&] {
            RMemoryStream target;
            RZLibStream packer;
            packer.Open(&target, true);
            RStreamTextWriter writer(packer, "utf-8");
            for (size_t done = 0; done < text.size(); done += 20)
                writer.Write(std::u16string_view(text).substr(done, 20));
            writer.Close();
            packer.Finish();
        },
        [] { benchmark::DoNotOptimize(Compress(GetSettings())); });
}

void UnpackLines(benchmark::State& state) {
    const std::string packed = Compress(GetSettings());
    Compare(
        state, "uncompress and getline",
        [&] {
            RMemoryStream source = Read(packed);
            RZLibStream unpacker;
            unpacker.Open(&source, false);
            RStreamTextReader reader(unpacker, "utf-8");
            for (std::u16string line; reader.ReadLine(line);)
                benchmark::DoNotOptimize(line.data());
        },
        [&] {
            std::string text(GetSettings().size(), 0);
            uLongf length = text.size();
            uncompress(reinterpret_cast<Bytef*>(text.data()), &length,
                       reinterpret_cast<const Bytef*>(packed.data()), packed.size());
            std::istringstream stream(std::move(text));
            for (std::string line; std::getline(stream, line);)
                benchmark::DoNotOptimize(line.data());
        });
}

BENCHMARK(PackText);
BENCHMARK(UnpackLines);

}  // namespace
