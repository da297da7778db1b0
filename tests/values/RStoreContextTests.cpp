#include <gtest/gtest.h>

#include <array>
#include <clocale>
#include <limits>
#include <string>
#include <vector>

#include "foundation/texts/RStringList.h"
#include "values/Direction.h"
#include "values/RStoreContext.h"
#include "values/RValueNumber.h"

namespace {

struct Tap {
    void Store(const RStoreContext& context) {
        context.Store("Name", name);
        context.Store("Index", index);
        context.Store("Seed", seed);
        context.Store("Muted", muted, false);
        context.Store("Depth", depth, 0.5);
        context.Store("Width", width);
        context.Store("Mode", mode, Direction::FullRange);
    }
    bool operator==(const Tap&) const = default;

    RString name = "left <&>";
    int32_t index = -7;
    uint64_t seed = std::numeric_limits<uint64_t>::max();
    bool muted = true;
    RAtomicValue<double> depth = 0.123456789012;
    float width = 0.25f;
    Direction mode = Direction::DownOnly;
};

std::string DescribeAttributes(const RXMLItem& item) {
    std::string text;
    for (const RAttribute& attribute : item.GetAttributes())
        text += attribute.name.ConvertToUTF8() + "=" + attribute.value.ConvertToUTF8() + " ";
    return text;
}

TEST(RStoreContext, LoadsWhatItSaved) {
    const std::string before = std::setlocale(LC_ALL, nullptr);
    std::setlocale(LC_ALL, "German") || std::setlocale(LC_ALL, "de_DE.UTF-8");  // a host with a decimal comma
    RXMLItemHolder saved(true, "tap");
    Tap tap;
    tap.Store(saved);
    std::setlocale(LC_ALL, before.c_str());
    EXPECT_EQ(DescribeAttributes(saved.ownItem),
              "Depth=0.123456789012 Index=-7 Mode=Down only Muted=1 Name=left <&> Seed=18446744073709551615 "
              "Width=0.250000 ");

    Tap loaded{"", 0, 0, false, 0.0, 0.0f, Direction::UpAndDown};
    loaded.Store(RStoreContext::Load(saved.ownItem));
    EXPECT_EQ(loaded, tap);
}

TEST(RStoreContext, LeavesOutDefaults) {
    RXMLItem item;
    Tap().Store(RStoreContext::Save(item));
    Tap usual{"", 1, 2, false, 0.5, 0.0f, Direction::FullRange};
    usual.Store(RStoreContext::Save(item));
    EXPECT_EQ(DescribeAttributes(item), "Index=1 Name= Seed=2 Width=0.000000 ");

    Tap loaded;
    loaded.Store(RStoreContext::Load(item));
    EXPECT_EQ(loaded, usual);
    usual.depth = 0.5 + 1e-13;  // the same text in a file as 0.5
    usual.Store(RStoreContext::Save(item));
    EXPECT_FALSE(item.FindAttribute("Depth"));

    // Fields that a file lacks get their default if they have one, and stay as they are otherwise.
    RXMLItem empty;
    loaded = Tap();
    loaded.Store(RStoreContext::Load(empty));
    Tap expected;
    expected.muted = false;
    expected.depth = 0.5;
    expected.mode = Direction::FullRange;
    EXPECT_EQ(loaded, expected);
}

TEST(RStoreContext, InvalidNumbersLeaveTheOldOnes) {
    for (const RString& text : RStringList{"1e999", "-1e999", "0,75"}) {
        RXMLItem item;
        item.SetAttribute("Depth", text);
        item.SetAttribute("Width", text);
        item.SetAttribute("value", text);
        Tap tap;
        tap.Store(RStoreContext::Load(item));
        EXPECT_EQ(tap.depth, Tap().depth) << text;
        EXPECT_EQ(tap.width, Tap().width) << text;

        RValueNumber<double> value(50.0);
        value.Load(item);
        EXPECT_EQ(value.GetNumber(), 50.0) << text;
    }
}

TEST(RStoreContext, GetSubItemCreatesAMissingOneEvenWhenLoading) {
    RXMLItem item;
    const RStoreContext context = RStoreContext::Load(item);
    const RStoreContext filter = context.GetSubItem("Filter");
    EXPECT_FALSE(filter.saving);
    EXPECT_EQ(filter.item, item.FindSubItem("filter"));
    EXPECT_EQ(context.GetAttributeText("missing"), "");
}

TEST(RStoreContext, StoresNumberedElements) {
    RXMLItem item;
    std::array<float, 3> floats = {0.25f, -1.0f, 3.0f};
    RStoreContext::Save(item).StoreFloatArray(floats, "Item");
    std::array<int8_t, 4> bytes = {0, 3, 0, -2};
    item.SetAttribute("Types2", "9");
    RStoreContext::Save(item).StoreByteArray(bytes, "Types", 0, false);
    std::array<int8_t, 3> switches = {1, 0, 5};
    RStoreContext::Save(item).StoreByteArray(switches, "On", 8, true);
    EXPECT_EQ(DescribeAttributes(item),
              "Item0=0.250000 Item1=-1.000000 Item2=3.000000 On9=0 Types1=3 Types3=-2 ");

    item.AppendSubItem("item1")->SetAttribute("value", "0.75");  // an older form, which takes precedence
    item.RemoveAttribute("Item2");
    const RStoreContext load = RStoreContext::Load(item);
    load.StoreFloatArray(floats, "Item");
    EXPECT_EQ(floats, (std::array<float, 3>{0.25f, 0.75f, 0.0f}));
    bytes.fill(7);
    load.StoreByteArray(bytes, "Types", 0, false);
    EXPECT_EQ(bytes, (std::array<int8_t, 4>{0, 3, 0, -2}));
    load.StoreByteArray(switches, "On", 8, true);
    EXPECT_EQ(switches, (std::array<int8_t, 3>{1, 0, 1}));
    RXMLItem nothing;
    RStoreContext::Load(nothing).StoreByteArray(switches, "On", 8, true);
    EXPECT_EQ(switches, (std::array<int8_t, 3>{1, 1, 1}));
}

TEST(RStoreContext, StoresRecordsInTheirOrder) {
    RXMLItem item;
    std::vector<Tap> taps(3);
    for (int32_t index = 0; index < 3; ++index)
        taps[static_cast<size_t>(index)].index = index;
    RStoreContext::Save(item).StoreList(taps, "Tap");
    item.AppendSubItem("Other");

    std::vector<Tap> loaded;
    RStoreContext::Load(item).StoreList(loaded, "tap");
    EXPECT_EQ(loaded, taps);
}

}  // namespace
