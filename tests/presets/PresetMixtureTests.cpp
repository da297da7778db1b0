#include <gtest/gtest.h>

#include <map>

#include "foundation/RRandom.h"
#include "presets/TestPresets.h"
#include "streams/xml/DescribeXML.h"

namespace {

// Returns some presets. Everything in each of them has a number of its own.
std::string MakePresets(int32_t first, int32_t count) {
    std::string presets;
    for (int32_t preset = first; preset < first + count; ++preset) {
        const std::string number = std::to_string(preset);
        presets += "<preset a='" + number + "'>" + number + "<band b='" + number + "'/></preset>";
    }
    return presets;
}

std::string MakeFolder(const std::string& name, const std::string& contents) {
    return "<Directory name='" + name + "'>" + contents + "</Directory>";
}

std::map<int32_t, int32_t> CountWeights(const std::string& contents, int32_t mixtures) {
    const RXMLItem presets = Parse("<r>" + contents + "</r>");
    std::map<int32_t, int32_t> weights;
    for (int32_t mixture = 0; mixture < mixtures; ++mixture)
        ++weights[RMixPresets(presets).weight];
    return weights;
}

}  // namespace

TEST(PresetMixture, EachPartHasItsChance) {
    const RXMLItem target = Parse("<t a='1'>own<same b='1'/><kept/></t>");
    const RXMLItem source =
        Parse("<s a='2'>other<SAME b='2' c='2'><deep/></SAME><new d='2'><deep/></new></s>");
    RRandom::SetState(5);
    constexpr int32_t merges = 20'000;
    std::map<std::string, int32_t> counts;
    for (int32_t merge = 0; merge < merges; ++merge) {
        RXMLItem merged(target), used(source);
        RRandomMerge(merged, used);
        const RXMLItem& same = *merged.GetSubItems()[0];
        ++counts["text " + merged.GetText().ConvertToUTF8()];
        ++counts["a " + merged.GetAttribute("a").ConvertToUTF8()];
        ++counts["same " + Describe(same)];
        ++counts[Describe(*merged.GetSubItems().back())];
    }
    // Of 8 matched subitems, 1 stays as it is, 1 is replaced by the other one, and 6 are merged. A merge
    // takes over each attribute and subitem with a probability of one half.
    const std::map<std::string, double> expected = {
        {"text own", 1 / 2.0},
        {"text other", 1 / 2.0},
        {"a 1", 1 / 2.0},
        {"a 2", 1 / 2.0},
        {"same same b=1", 1 / 8.0 + 6 / 8.0 / 8},
        {"same same b=1 (deep)", 6 / 8.0 / 8},
        {"same same b=1 c=2", 6 / 8.0 / 8},
        {"same same b=1 c=2 (deep)", 6 / 8.0 / 8},
        {"same same b=2", 6 / 8.0 / 8},
        {"same same b=2 (deep)", 6 / 8.0 / 8},
        {"same same b=2 c=2", 6 / 8.0 / 8},
        {"same same b=2 c=2 (deep)", 6 / 8.0 / 8},
        {"same SAME b=2 c=2 (deep)", 1 / 8.0},
        {"kept", 1 / 2.0},
        {"new d=2", 1 / 2.0},  // without its contents
    };
    for (const auto& [outcome, count] : counts) {
        ASSERT_TRUE(expected.contains(outcome)) << outcome;
        EXPECT_NEAR(static_cast<double>(count) / merges, expected.at(outcome), 0.02) << outcome;
    }
    EXPECT_EQ(counts.size(), expected.size());
}

TEST(PresetMixture, TheUserSaysWhichPresetsTakePart) {
    const std::string others = MakePresets(0, 5), two = MakePresets(10, 2), ten = MakePresets(20, 10);
    RRandom::SetState(1);
    using Weights = std::map<int32_t, int32_t>;
    EXPECT_EQ(CountWeights(others.substr(0, others.find("</preset>") + 9), 1), (Weights{{0, 1}}));
    EXPECT_EQ(CountWeights(others + MakeFolder("x", MakeFolder("Randomizer", two)), 9), (Weights{{7, 9}}));
    EXPECT_EQ(CountWeights(others + MakeFolder("RANDOMIZER", two), 9), (Weights{{2, 9}}));
    EXPECT_EQ(CountWeights(others + MakeFolder("Randomizer Multi", ten), 9), (Weights{{100, 9}}));
    EXPECT_EQ(CountWeights(others + MakeFolder("Randomizer", ""), 9), (Weights{{0, 9}}));
    const Weights both =
        CountWeights(MakeFolder("Randomizer", two) + MakeFolder("Randomizer Multi", ten), 1000);
    EXPECT_EQ(both.size(), 2);
    EXPECT_NEAR(both.at(2), 500, 70);
    EXPECT_NEAR(both.at(100), 500, 70);
}

TEST(PresetMixture, DamagedPresetsTakeNoPart) {
    const std::string damaged = "<preset compressed='1'>78DA00</preset>";
    const auto mix = [](const std::string& contents) {
        return RMixPresets(Parse("<r>" + contents + "</r>"));
    };
    EXPECT_EQ(mix(damaged + damaged).weight, 0);
    for (int32_t attempt = 0; attempt < 20; ++attempt) {
        const RPresetMixture mixture = mix(damaged + MakePresets(1, 1) + damaged);
        EXPECT_EQ(Describe(mixture.settings), "preset a=1 '1' (band b=1, ActivePreset Edit=1)");
    }
}

// The amount of random numbers that were drawn shows how many merges there were: a merge of presets without
// contents takes two.
TEST(PresetMixture, MorePresetsMeanMoreMerges) {
    const struct {
        int32_t presets;
        bool isMulti;
        int32_t merges;
    } cases[] = {{2, false, 1},   {8, false, 1},   {9, false, 2}, {28, false, 3},
                 {126, false, 5}, {999, false, 5}, {3, true, 1},  {20, true, 8}};
    for (const auto& [presets, isMulti, merges] : cases) {
        std::string contents;
        for (int32_t preset = 0; preset < presets; ++preset)
            contents += "<preset/>";
        const RXMLItem file =
            Parse("<r>" + (isMulti ? MakeFolder("Randomizer Multi", contents) : contents) + "</r>");
        RRandom::SetState(1);
        const RPresetMixture mixture = RMixPresets(file);
        const uint32_t next = RRandom::Next();
        RRandom::SetState(1);
        for (int32_t draw = 0; draw < 1 + 2 * merges; ++draw)
            RRandom::Next();
        EXPECT_EQ(next, RRandom::Next()) << presets;
        EXPECT_EQ(Describe(mixture.settings), "preset (ActivePreset Edit=1)");
    }
}
