// Tests of the banks in the window of a multiparameter.
#include "../EditorTest.h"
#include "editor/multiparameters/RMultiparameterWindow.h"
#include "gui/controls/displays/RColorBox.h"
#include "gui/controls/values/RControlValue.h"

namespace {

class BankTests : public EditorTest {
protected:
    BankTests() {
        modulation.Change([&] {
            model.mode = RMultiParameterMode::Banks;
            model.SetTarget(0, delay);
            model[0].isEnabled = true;
            model.Append();
            model.SetTarget(1, feedback);
        });
        SetBanks(0, {0.2f, 0.9f, 0.5f, 0.4f});
        SetBanks(1, {0.1f, 0.2f, 0.3f, 0.4f});
        part.Make<RMultiparameterWindow>(nullptr, plugin, 0);
        part->ShowWindow();
    }

    void SetBanks(int32_t target, const std::vector<float>& values) {
        std::copy(values.begin(), values.end(), model[target].banks.begin());
    }
    std::vector<float> GetBanks(int32_t target) const {
        const auto first = model[target].banks.begin();
        return {first, first + model.bankCount};
    }
    RControl& GetColumn(int32_t bank) const { return Get(Get("Scroller"), RString::FromInteger(bank + 1)); }
    void Press(int32_t bank, const RString& button) { ClickOnce(Get(GetColumn(bank), button)); }

    const int32_t delay = played.Find("Band 1 - Tap 1 - Delay");
    const int32_t feedback = played.Find("Band 1 - Tap 1 - Feedback");
    RMultiParameter& model = modulation.multiParameters[0];
};

TEST_F(BankTests, EachBankKeepsTheValuesOfAllTargets) {
    Press(2, "Load");
    EXPECT_NEAR(plugin.GetParameter(delay), 0.5, 1e-6);
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.3, 1e-6);
    EXPECT_NEAR(model.value.value.Get(), 2 / 3.0, 1e-9);
    plugin.SetParameter(delay, 0.75);
    Press(3, "Save");
    EXPECT_EQ(GetBanks(0), (std::vector{0.2f, 0.9f, 0.5f, 0.75f}));
    auto& value = dynamic_cast<RControlValue&>(Get(GetColumn(3), "target1"));
    EXPECT_EQ(GetText(value), plugin.GetParameterValueName(delay));
    value.SetRelativeValue(0.1);
    Press(3, "Save");
    EXPECT_EQ(GetText(value), plugin.GetParameterValueName(delay)) << "as before the edit";
}

// The values of all targets move together with those of the selected one.
TEST_F(BankTests, BanksCanBeSorted) {
    const struct {
        const char* button;
        std::vector<float> first, second;
    } cases[] = {{"SortUp", {0.2f, 0.4f, 0.5f, 0.9f}, {0.1f, 0.4f, 0.3f, 0.2f}},
                 {"SortDown", {0.9f, 0.5f, 0.4f, 0.2f}, {0.2f, 0.3f, 0.4f, 0.1f}},
                 {"Reverse", {0.2f, 0.4f, 0.5f, 0.9f}, {0.1f, 0.4f, 0.3f, 0.2f}}};
    for (const auto& [button, first, second] : cases) {
        ClickOnce(Get(RString::FromCText(button)));
        EXPECT_EQ(GetBanks(0), first) << button;
        EXPECT_EQ(GetBanks(1), second) << button;
    }
    SetBanks(0, {0.1f, 0.2f, 0.3f, 0.4f});
    Press(0, "Process");
    ChooseFromMenu("Move to bank 4");
    EXPECT_EQ(GetBanks(0), (std::vector{0.2f, 0.3f, 0.4f, 0.1f}));
    EXPECT_EQ(model.value.value.Get(), 1) << "it is the one that is heard";
    Press(2, "Process");
    ChooseFromMenu("Move to bank 1");
    EXPECT_EQ(GetBanks(0), (std::vector{0.4f, 0.2f, 0.3f, 0.1f}));
    EXPECT_EQ(model.value.value.Get(), 0);
}

TEST_F(BankTests, RandomValuesFillOneBankOnly) {
    const auto read = [&] {
        std::vector<double> values;
        for (int32_t index = 0; index < plugin.GetParameterCount(); ++index)
            if (index != delay && index != feedback && index != played.Find("MultiParameter 1"))
                values.push_back(plugin.GetParameter(index));
        return values;
    };
    const std::vector<double> before = read();
    Press(1, "Random");
    EXPECT_EQ(read(), before);
    EXPECT_NE(GetBanks(0)[1], 0.9f);
    EXPECT_NEAR(plugin.GetParameter(delay), GetBanks(0)[1], 1e-6);
    EXPECT_EQ(GetBanks(0)[2], 0.5f);
}

TEST_F(BankTests, TheNumbersOfTheBanksInUseAreLit) {
    modulation.Change([&] {
        model.bankCount = 5;
        model.value.value.Set(0.3);
    });
    user.Settle();
    const int32_t expected[] = {0, 204, 51, 0, 0};
    for (int32_t bank = 0; bank < 5; ++bank)
        EXPECT_EQ(dynamic_cast<RColorBox&>(Get(GetColumn(bank), "header")).alpha, expected[bank]);
    modulation.Change([&] { model.bankCount = 2; });
    user.Settle();
    EXPECT_TRUE(GetColumn(1).IsShown());
    EXPECT_FALSE(GetColumn(2).IsShown());
}

// The output gain compensates for the different levels of the banks.
TEST_F(BankTests, AutoGainMakesAllBanksEquallyLoud) {
    EXPECT_EQ(ReadMessageOf([&] { ClickOnce(Get("Auto-gain")); }),
              "The output gain is not among the parameters of this multiparameter.");
    RPluginParameter& output = plugin.Edit(plugin.GetMix().outputGain);
    const int32_t gain = plugin.GetParameters().Find(output)->GetFirstIndex();
    const int32_t wet = played.Find("Wet"), input = played.Find("Input gain");
    ASSERT_GE(input, 0);
    modulation.Change([&] {
        model.bankCount = 2;
        model.SetTarget(0, gain);
        model.SetTarget(1, input);
    });
    plugin.SetParameter(wet, 0);
    const auto toValue = [&](const char* text) {
        return static_cast<float>(plugin.ParseParameterValueName(input, RString::FromCText(text)));
    };
    SetBanks(0, {0.5f, 0.5f});
    SetBanks(1, {toValue("0 dB"), toValue("-12 dB")});
    const size_t windowCount = RWindow::GetAll().size();
    const std::function<void()> play = [&] {
        played.Play(MakeTone(440, 4800));
        user.Advance(100);
        if (RWindow::GetAll().size() > windowCount) user.Later(play);
    };
    user.Later(play);
    ClickOnce(Get("Auto-gain"));
    const auto toDecibels = [&](float value) {
        return plugin.GetParameterValueNameFrom01(gain, value).ToDouble();
    };
    EXPECT_NEAR(toDecibels(GetBanks(0)[1]) - toDecibels(GetBanks(0)[0]), 12, 1);
}

}  // namespace
