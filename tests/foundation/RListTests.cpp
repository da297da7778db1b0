#include "foundation/RList.h"

#include <gtest/gtest.h>

#include <random>

#include "foundation/RKeyedList.h"
#include "foundation/RListSort.h"
#include "foundation/RTaggedValue.h"
#include "foundation/texts/RStringList.h"

namespace {

RStringList Sorted(RStringList list) {
    RListSort(list);
    return list;
}

TEST(RList, InsertAtClampsItsIndexAndRemoveAtThrows) {
    RList<int> list{1, 2};
    EXPECT_EQ(list.InsertAt(-5, 0), 0);
    EXPECT_EQ(list.InsertAt(99, 3), 3);
    for (const int32_t index : {-1, 4}) {
        try {
            list.RemoveAt(index);
            FAIL();
        } catch (const RException& exception) {
            EXPECT_EQ(exception.GetMessageText(), "Index out of range.");
        }
    }
    EXPECT_EQ(list.RemoveAt(1), 1);
    list.AppendAll(list);
    EXPECT_EQ(list, (RList<int>{0, 2, 3, 0, 2, 3}));
}

TEST(RListSort, TheOrderOfEqualItemsIsFixed) {
    EXPECT_EQ(Sorted({"d", "c", "b", "a", "D", "C", "B", "A"}),
              (RStringList{"A", "a", "B", "b", "C", "c", "d", "D"}));
    EXPECT_EQ(Sorted({"b", "A", "a", "C"}), (RStringList{"A", "a", "b", "C"}));
    EXPECT_EQ(Sorted({}), RStringList());
}

TEST(RListSort, SortsAnyList) {
    std::mt19937 random(1);
    for (int round = 0; round < 2000; ++round) {
        RList<double> list(random() % 100);
        const auto values = 1 + random() % 50;  // many equal items, or few
        for (double& item : list)
            item = static_cast<double>(random() % values);
        RList<double> expected = list;
        std::sort(expected.begin(), expected.end());
        RListSort(list);
        ASSERT_EQ(list, expected);
    }
    RList<double> organPipes;  // the worst case of a median of three
    for (int index = 0; index < 100000; ++index)
        organPipes.Append(std::min(index, 100000 - index));
    RListSort(organPipes);
    EXPECT_TRUE(std::is_sorted(organPipes.begin(), organPipes.end()));
}

TEST(RListSort, TakesNumbersThatHardlyDifferAsEqual) {
    RList<double> list{2e-60, 1e-60, 0.2, 0.1};
    RListSort(list);
    EXPECT_LT(list[0] + list[1], 1e-50);
    EXPECT_EQ(list[2], 0.1);
}

TEST(RStringList, FindsInASortedList) {
    const RStringList names{"Alpha", "beta", "Gamma", "delta"};
    const RStringList sorted = Sorted(names);
    for (int32_t index = 0; index < sorted.Count(); ++index)
        EXPECT_EQ(sorted.FindSortedNoCase(0, 3, sorted[static_cast<size_t>(index)].UpperCase()), index);
    EXPECT_EQ(sorted.FindSortedNoCase(0, 3, "epsilon"), -1);
    EXPECT_EQ(sorted.FindSortedNoCase(1, 3, "alpha"), -1);
    EXPECT_EQ(sorted.FindSortedNoCase(0, -1, "alpha"), -1);
}

TEST(RKeyedList, PutsANewEntryBeforeItsEquals) {
    RKeyedList<int> list;
    list.InsertSorted("beta", 1);
    list.InsertSorted("Alpha", 2);
    EXPECT_EQ(list.InsertSorted("BETA", 3), 1);
    EXPECT_EQ(list.InsertSorted("gamma", 4), 3);
    EXPECT_EQ(list[static_cast<size_t>(list.FindSorted("ALPHA"))].value, 2);
    EXPECT_EQ(list.FindSorted("delta"), -1);
}

TEST(RBucketTable, FindsEveryNameInAnyCase) {
    RBucketTable<int, 32> table;
    for (int index = 0; index < 500; ++index)
        table.Insert("Parameter " + RString::FromInteger(index), index);
    for (int index = 0; index < 500; ++index) {
        const int* const found = table.Find("PARAMETER " + RString::FromInteger(index));
        ASSERT_TRUE(found);
        EXPECT_EQ(*found, index);
    }
    EXPECT_EQ(table.Count(), 500);
    EXPECT_FALSE(table.Find("Parameter"));
}

struct Witness : RObject {
    explicit Witness(int& count) : deaths(count) {}
    ~Witness() override { ++deaths; }
    int& deaths;
};

TEST(RTaggedValue, DeletesWhatItOwnsAndNothingElse) {
    int deaths = 0;
    RTaggedDataTable table;
    table.Set(7, std::make_unique<Witness>(deaths));
    Witness guest(deaths);
    table.Set(8, &guest);
    table.Set(9, -5);
    EXPECT_EQ(table.Find(8)->GetPointer<Witness>(), &guest);
    EXPECT_EQ(table.Find(9)->GetNumber(), -5);
    EXPECT_FALSE(table.Find(9)->GetOwned());
    EXPECT_TRUE(table.Find(7)->GetOwned());
    EXPECT_FALSE(table.Find(1));
    table.Set(8, 1);
    EXPECT_EQ(deaths, 0);
    table.Set(7, 2);
    EXPECT_EQ(deaths, 1);
    table.Clear();
    EXPECT_EQ(deaths, 1);
}

}  // namespace
