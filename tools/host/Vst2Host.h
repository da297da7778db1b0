#pragma once

#include <functional>

#include "PluginHost.h"
#include "hosts/vst2/Vst2Protocol.h"

class Vst2Host final : public PluginHost {
public:
    using Entry = std::function<Vst2::AEffect*(Vst2::RequestFunction)>;  // VSTPluginMain of a plug-in

    explicit Vst2Host(const Entry& entry);  // throws an RException if there is no plug-in
    ~Vst2Host() override;

    RString GetName() override { return GetText(Vst2::effGetEffectName); }
    int32_t GetInputCount() override { return effect->numInputs; }
    int32_t GetOutputCount() override { return effect->numOutputs; }
    int32_t GetLatency() override { return effect->initialDelay; }
    double GetTailSeconds() override;

    int32_t GetParameterCount() override { return effect->numParams; }
    RString GetParameterName(int32_t index) override { return GetText(Vst2::effGetParamName, index); }
    RString GetParameterText(int32_t index) override;
    double GetParameter(int32_t index) override { return effect->getParameter(effect, index); }
    void SetParameter(int32_t index, double value, int32_t frame = 0) override;

    std::string SaveState() override;
    bool LoadState(std::string_view state) override;

    Size GetEditorSize() override;
    bool OpenEditor(void* window) override { return Ask(Vst2::effEditOpen, 0, 0, window); }
    void CloseEditor() override { Ask(Vst2::effEditClose); }
    bool PressKey(char16_t character, int32_t virtualKey, bool isDown = true) override {
        return Ask(isDown ? Vst2::effEditKeyDown : Vst2::effEditKeyUp, character, virtualKey);
    }

    void Start(double sampleRate, int32_t maximalFrames) override;
    void Process(const std::vector<float*>& inputs, const std::vector<float*>& outputs,
                 int32_t frames) override;
    void Stop() override;

    intptr_t Ask(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* pointer = nullptr,
                 float option = 0) {
        return effect->dispatcher(effect, opcode, index, value, pointer, option);
    }
    RString GetText(int32_t opcode, int32_t index = 0);

    Vst2::AEffect* effect = nullptr;

private:
    static intptr_t Answer(Vst2::AEffect* effect, int32_t opcode, int32_t index, intptr_t value,
                           void* pointer, float option);

    struct Change {
        int32_t frame;
        int32_t parameter;
        float value;
    };

    void SendMIDI();

    std::vector<Change> changes;
    Vst2::SongTime songTime{};
    double rate = 44100;
};
