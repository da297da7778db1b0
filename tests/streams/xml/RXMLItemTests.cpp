#include "foundation/texts/RStringList.h"
#include "streams/xml/RXMLItem.h"

#include <gtest/gtest.h>

#include <string>

#include "MessageOf.h"
#include "streams/xml/DescribeXML.h"
#include "streams/xml/RXMLItemIterator.h"

namespace {

std::string Names(const RXMLItem& item) {
    std::string names;
    for (const auto& subItem : item.GetSubItems())
        names += subItem->GetName().ConvertToUTF8() + " ";
    return names;
}

}  // namespace

TEST(RXMLItem, KeepsAttributesInOrderAndOnePerName) {
    RXMLItem item("resource");
    item.SetAttribute("size", "3");
    item.SetAttributeInt("Offset", -5);
    item.SetAttribute("id", "knob");
    item.SetAttributeDouble("ratio", 1.0 / 3);
    item.SetAttributeUInt64("hash", UINT64_MAX);
    item.SetAttribute("OFFSET", "7");
    EXPECT_EQ(Describe(item),
              "resource hash=18446744073709551615 id=knob Offset=7 ratio=0.333333333333 size=3");

    item.RemoveAttribute("ID");
    item.RemoveAttribute("absent");
    EXPECT_EQ(item.GetAttribute("id", "none"), "none");
    EXPECT_EQ(item.FindAttribute("id"), nullptr);
    EXPECT_EQ(item.GetRequiredAttribute("Size"), "3");
    EXPECT_EQ(MessageOf([&] { item.GetRequiredAttribute("id"); }), "Could not find required attribute (id).");
}

TEST(RXMLItem, GetCachedAttributeAndSubItemReturnWhatTheLastTestFound) {
    RXMLItem item("item");
    item.SetAttribute("m", "value");
    ASSERT_TRUE(item.HasAttribute("M"));
    item.SetAttribute("a", "before it");
    item.SetAttribute("z", "behind it");
    item.RemoveAttribute("a");
    EXPECT_EQ(item.GetCachedAttribute(), "value");

    const std::string none =
        "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.";
    item.RemoveAttribute("m");
    EXPECT_EQ(MessageOf([&] { item.GetCachedAttribute(); }), none);
    ASSERT_TRUE(item.HasAttribute("z"));
    EXPECT_FALSE(item.HasAttribute("absent"));
    EXPECT_EQ(MessageOf([&] { item.GetCachedAttribute(); }), none);

    const std::string noItem =
        "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.";
    RXMLItem* const band = item.AppendSubItem("band");
    ASSERT_TRUE(item.HasSubItem("BAND"));
    EXPECT_EQ(item.GetCachedSubItem(), band);
    const auto removals = {+[](RXMLItem& parent) { parent.DeleteSubItem(parent.GetCachedSubItem()); },
                           +[](RXMLItem& parent) { parent.GetCachedSubItem()->Delete(); },
                           +[](RXMLItem& parent) { parent.RemoveSubItems("Band"); },
                           +[](RXMLItem& parent) { parent.DeleteSubItems(); },
                           +[](RXMLItem& parent) { parent.Clear(); },
                           +[](RXMLItem& parent) { parent = RXMLItem("other"); }};
    for (const auto remove : removals) {
        item.GetOrCreateSubItem("band");
        ASSERT_TRUE(item.HasSubItem("band"));
        remove(item);
        EXPECT_EQ(MessageOf([&] { item.GetCachedSubItem(); }), noItem);
    }
}

TEST(RXMLItem, FindsCreatesAndDeletesSubItems) {
    RXMLItem root("presets");
    RXMLItem* const first = root.GetOrCreateSubItem("preset");
    EXPECT_EQ(root.GetOrCreateSubItem("Preset"), first);
    RXMLItem* const lead = root.AppendSubItem("preset");
    lead->SetAttribute("name", "Lead");
    root.AppendSubItem("Directory");
    root.AppendSubItem("PRESET");
    EXPECT_EQ(Names(root), "preset preset Directory PRESET ");

    EXPECT_EQ(root.FindSubItemWithAttribute("preset", "Name", "LEAD"), lead);
    EXPECT_EQ(root.FindSubItemWithAttribute("Directory", "name", "Lead"), nullptr);
    EXPECT_EQ(root.GetRequiredSubItem("PRESET"), first);
    EXPECT_EQ(root.FindSubItem("absent"), nullptr);
    EXPECT_EQ(MessageOf([&] { root.GetRequiredSubItem("absent"); }),
              "Could not find required subitem (absent).");

    EXPECT_EQ(MessageOf([&] { root.DeleteSubItem(&root); }), "Index out of range.");
    root.DeleteSubItem(lead);
    EXPECT_EQ(Names(root), "preset Directory PRESET ");
    root.AppendSubItem("preset");
    root.RemoveSubItems(root.GetSubItems()[0]->GetName());
    EXPECT_EQ(Names(root), "Directory ");
}

TEST(RXMLItem, CopiesWholeTreesEvenFromWithinItself) {
    RXMLItem source("a");
    source.SetText("text");
    source.SetAttribute("x", "1");
    RXMLItem* const b = source.AppendSubItem("b");
    b->AppendSubItem("c")->AppendSubItem("d")->SetAttribute("y", "2");
    const std::string whole = "a x=1 'text' (b (c (d y=2)))";

    RXMLItem root("root");
    RXMLItem* const place = root.AppendSubItem("place");
    *place = source;
    EXPECT_EQ(Describe(root), "root (" + whole + ")");

    source.Assign(source);
    EXPECT_EQ(Describe(source), whole);
    source.CopyFrom(source);
    EXPECT_EQ(Describe(source), "a x=1 'text' (b (c (d y=2)), b (c (d y=2)))");
    source.Assign(*source.FindSubItem("b")->FindSubItem("c"));
    EXPECT_EQ(Describe(source), "c (d y=2)");
    source.FindSubItem("d")->Assign(source);
    EXPECT_EQ(Describe(source), "c (c (d y=2))");

    source.Clear();
    EXPECT_EQ(Describe(source), "c");
}

TEST(RXMLItem, IteratorsVisitInDocumentOrder) {
    RXMLItem root("root");
    RXMLItem* const folder = root.AppendSubItem("F");
    for (const RString& name : RStringList{"P1", "P2"})
        folder->AppendSubItem("preset")->SetText(name);
    root.AppendSubItem("Preset")->SetText("P3");
    root.AppendSubItem("last");

    RXMLItemIterator none(root, "absent");
    EXPECT_EQ(none.Next(), nullptr);
    EXPECT_EQ(MessageOf([&] { none.GetCurrent(); }), "XML item iterator has not been initialized.");
    RXMLItemIterator presets(root, "preset");
    EXPECT_EQ(presets.Next()->GetText(), "P3");
    EXPECT_EQ(presets.GetCurrent()->GetText(), "P3");
    EXPECT_EQ(presets.Next(), nullptr);

    // An item that is deleted during the walk is left out, together with everything below it.
    const struct {
        const char* deleted;
        const char* visited;
        const char* left;
    } cases[] = {
        {"", "F P1 P2 P3 last ", "root (F (preset 'P1', preset 'P2'), Preset 'P3', last)"},
        {"P1", "F P1 P2 P3 last ", "root (F (preset 'P2'), Preset 'P3', last)"},
        {"P2", "F P1 P2 P3 last ", "root (F (preset 'P1'), Preset 'P3', last)"},
        {"F", "F P3 last ", "root (Preset 'P3', last)"},
        {"last", "F P1 P2 P3 last ", "root (F (preset 'P1', preset 'P2'), Preset 'P3')"},
        {"F P1 P2 P3 last", "F P3 last ", "root"},
    };
    for (const auto& test : cases) {
        RXMLItem copy(root);
        std::string visited;
        RXMLItemTreeIterator walk(copy);
        while (const RXMLItem* item = walk.Next()) {
            const std::string label =
                (item->GetText().IsEmpty() ? item->GetName() : item->GetText()).ConvertToUTF8();
            visited += label + " ";
            if (std::string(test.deleted).find(label) != std::string::npos) walk.DeleteCurrent();
        }
        EXPECT_EQ(visited, test.visited);
        EXPECT_EQ(Describe(copy), test.left);
        EXPECT_EQ(MessageOf([&] { walk.GetCurrent(); }), "XML item iterator has not been initialized.");
    }
}
