// Tests of what only VST 2 hosts see.
#include <gtest/gtest.h>
#include <immintrin.h>

#include <cstring>

#include "OpenDoor.h"

using namespace Vst2;

namespace {

intptr_t hostVersion = 2400;

intptr_t AnswerVersion(AEffect*, int32_t opcode, int32_t, intptr_t, void*, float) {
    return opcode == audioMasterVersion ? hostVersion : 0;
}

// The AEffect of a plug-in, in a host that answers only the request for its version.
struct Record {
    explicit Record(RAudioPlugin* plugin, intptr_t version = 2400) {
        hostVersion = version;
        effect =
            (new RAudioPluginVSTAdapter(AnswerVersion, std::unique_ptr<RAudioPlugin>(plugin)))->GetEffect();
    }
    ~Record() { Ask(effClose); }
    intptr_t Ask(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* pointer = nullptr) const {
        return effect->dispatcher(effect, opcode, index, value, pointer, 0);
    }

    AEffect* effect;
};

TEST(Vst2Tests, RecordDescribesThePlugin) {
    const Record record(new StandInPlugin);
    const AEffect& effect = *record.effect;
    EXPECT_EQ(std::memcmp(&effect.magic, "PtsV", 4), 0);
    EXPECT_EQ(std::memcmp(&effect.uniqueID, "83qk", 4), 0);
    EXPECT_EQ(effect.numInputs, 4);
    EXPECT_EQ(effect.numOutputs, 2);
    EXPECT_EQ(effect.flags, 49);
    EXPECT_NE(reinterpret_cast<void*>(effect.process), reinterpret_cast<void*>(effect.processReplacing));
    EXPECT_EQ(record.Ask(effGetVstVersion), 2400);
    EXPECT_EQ(record.Ask(effGetPlugCategory), 0);
    EXPECT_EQ(record.Ask(effSetTotalSampleToProcess, 0, 48000), 48000);

    const Record synth(new StandInPlugin(0, 1));
    EXPECT_EQ(synth.effect->flags, 49 + 256);
    EXPECT_EQ(synth.Ask(effGetPlugCategory), 2);
}

TEST(Vst2Tests, OldHostsGetStereo) {
    const Record old(new StandInPlugin(2, 3), 2200);
    EXPECT_EQ(old.effect->numInputs, 4);
    EXPECT_EQ(old.effect->numOutputs, 2);
    const Record oldest(new StandInPlugin(0, 1), 50);
    EXPECT_EQ(oldest.effect->numInputs, 2);
}

TEST(Vst2Tests, PinsNameTheirChannels) {
    const Record record(new StandInPlugin);
    for (int32_t index = 0; index < 4; ++index) {
        PinProperties pin{};
        EXPECT_EQ(record.Ask(effGetInputProperties, index, 0, &pin), 1);
        EXPECT_EQ(std::string(pin.label), "In " + std::to_string(index + 1));
        EXPECT_EQ(pin.flags, index % 2 == 0 ? 3 : 1);
        EXPECT_EQ(pin.arrangement, Stereo);
    }
    PinProperties pin{};
    EXPECT_EQ(record.Ask(effGetInputProperties, 4, 0, &pin), 0);
    EXPECT_EQ(record.Ask(effGetOutputProperties, -1, 0, &pin), 0);
    EXPECT_EQ(record.Ask(effGetOutputProperties, 0), 0);
}

TEST(Vst2Tests, AbilitiesAreAnsweredByName) {
    const Record record(new StandInPlugin);
    const Record deaf(new StandInPlugin(2, 1, false));
    const auto ask = [](const Record& asked, const char* ability) {
        return asked.Ask(effCanDo, 0, 0, const_cast<char*>(ability));
    };
    EXPECT_EQ(ask(record, "receiveVstMidiEvent"), 1);
    EXPECT_EQ(ask(deaf, "receiveVstMidiEvent"), -1);
    EXPECT_EQ(ask(record, "ReceiveVstEvents"), 0);
    EXPECT_EQ(ask(record, "bypass"), -1);
    EXPECT_EQ(ask(record, "canMono"), 1);
    EXPECT_EQ(ask(record, "offline"), 0);
    EXPECT_EQ(ask(record, nullptr), 0);
}

// A host with one channel passes an array of one pointer, even if the plug-in has refused the arrangement.
TEST(Vst2Tests, MonoHostsGiveFewerPointers) {
    const Record record(new StandInPlugin);
    SpeakerArrangement mono{Mono, 1};
    EXPECT_EQ(record.Ask(effSetSpeakerArrangement, 0, reinterpret_cast<intptr_t>(&mono), &mono), 1);
    SpeakerArrangement ten{-1, 10};
    EXPECT_EQ(record.Ask(effSetSpeakerArrangement, 0, reinterpret_cast<intptr_t>(&ten), &mono), 0);
    EXPECT_EQ(record.Ask(effSetSpeakerArrangement, 0, reinterpret_cast<intptr_t>(&mono), &mono), 1);

    std::vector<float> sound{1, 2, 3};
    std::vector<float> result(3);
    std::vector<float*> input{sound.data()};  // on the heap, where the address sanitizer guards their ends
    std::vector<float*> output{result.data()};
    record.effect->processReplacing(record.effect, input.data(), output.data(), 3);
    EXPECT_EQ(result, sound);
}

TEST(Vst2Tests, ProcessAddsToTheOutput) {
    const Record record(new StandInPlugin);
    float sound[] = {1, 2, 3};
    float result[] = {10, 10, 10};
    float* inputs[] = {sound, sound, nullptr, nullptr};
    float* outputs[] = {result, nullptr};
    record.effect->process(record.effect, inputs, outputs, 3);
    EXPECT_EQ(result[2], 13);
    record.effect->process(record.effect, nullptr, outputs, 3);
    EXPECT_EQ(result[2], 13);
    record.effect->process(record.effect, inputs, nullptr, 3);
    record.effect->process(record.effect, inputs, outputs, 0);
    EXPECT_EQ(result[2], 13);
}

// Some hosts let every division by zero raise an exception, or even every rounding.
TEST(Vst2Tests, FloatingPointSettingsOfTheHostAreKept) {
    const Record record(new StandInPlugin);
    float sound[] = {1e-40f, 2, 3};
    float result[3] = {};
    float* inputs[] = {sound, sound, nullptr, nullptr};
    float* outputs[] = {result, nullptr};
    char text[64] = {};
    const char* bytes = nullptr;
    const uint32_t before = _mm_getcsr();
    _mm_setcsr(0);  // unmasks all exceptions
    record.effect->setParameter(record.effect, 1, 0.3f);
    record.effect->processReplacing(record.effect, inputs, outputs, 3);
    record.Ask(effGetParamDisplay, 1, 0, text);
    record.Ask(effSetChunk, 0, record.Ask(effGetChunk, 0, 0, &bytes), const_cast<char*>(bytes));
    const float value = record.effect->getParameter(record.effect, 1);
    const uint32_t after = _mm_getcsr();
    _mm_setcsr(before);
    EXPECT_EQ(after, 0u);
    EXPECT_EQ(value, 0.3f);
    EXPECT_EQ(result[1], 2);
}

// Hosts probe plug-ins with unknown requests and null pointers.
TEST(Vst2Tests, EveryRequestMayComeWithoutData) {
    const Record record(new StandInPlugin);
    for (int32_t opcode = -10; opcode < 200; ++opcode)
        for (const int32_t index : {0, -1, INT32_MAX})
            if (opcode != effClose) record.Ask(opcode, index);
    EXPECT_EQ(record.Ask(9999), 0);
}

}  // namespace
