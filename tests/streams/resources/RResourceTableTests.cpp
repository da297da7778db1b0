#include "streams/resources/RResourceTable.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "MessageOf.h"
#include "TestFiles.h"
#include "foundation/RException.h"
#include "streams/RStdFileStream.h"

// compressed.rrf and plain.rrf were made by tools/pack-resources from a table with four items: "First",
// "second" (compressed, as "resourceEq"), another "FIRST", and an "xresource" that is no resource.

namespace {

std::string ReadPackage(const char* name) {
    RStdFileStream file(RString::FromUTF8(GetTestFile(name)), RFileMode::Read);
    RMemoryStream memory;
    file.CopyTo(memory);
    return *memory.GetBuffer();
}

RMemoryStream StreamOf(const std::string& package) {
    RMemoryStream stream;
    stream.AttachBuffer(package.data(), static_cast<int32_t>(package.size()));
    return stream;
}

void ExpectResources(RResourceTable& table) {
    std::string second;
    for (int32_t copy = 0; copy < 16; ++copy)
        second += "second resource ";
    for (int32_t repeat = 0; repeat < 2; ++repeat) {
        EXPECT_EQ(table.FindResource("FIRST").GetStream().ReadAllAsText(false), "first resource");
        EXPECT_EQ(table.FindResource("Second").GetStream().ReadAllAsText(false), RString::FromUTF8(second));
    }
    EXPECT_EQ(table.FindResource("first").GetItem().GetAttribute("hotx"), "3");
    EXPECT_EQ(table.FindResource("first").GetMemoryStream().GetSize(), 14);
    EXPECT_EQ(MessageOf([&] { table.FindResource("second").GetMemoryStream(); }),
              "Attempt to attach compressed resource using memory-stream.");
    EXPECT_EQ(MessageOf([&] { table.FindResource("elsewhere"); }),
              "Cannot find requested resource (elsewhere).");
    EXPECT_EQ(table.GetTable().GetAttribute("maincolor"), "8787507C");
}

}  // namespace

TEST(RResourceTable, LoadsPackagesAndSavesThemAgain) {
    for (const char* name : {"compressed.rrf", "plain.rrf"}) {
        const std::string package = ReadPackage(name);
        RMemoryStream source = StreamOf(package);
        RResourceTable inPlace;
        inPlace.LoadFromMemory(source);
        ExpectResources(inPlace);

        RMemoryStream saved;
        inPlace.Save(saved);
        saved.Seek(0);
        RResourceTable loaded;
        loaded.Load(saved);
        saved.Clear();
        ExpectResources(loaded);
    }
}

TEST(RResourceTable, RefusesPackagesThatLie) {
    const std::string package = ReadPackage("plain.rrf");
    const std::string noData = "Could not read required data from stream.";
    const auto expectRefusal = [&](const std::string& bytes, const std::string& message) {
        const int32_t code = message == noData ? RException::InvalidData : RException::General;
        RMemoryStream source = StreamOf(bytes);
        RResourceTable table;
        EXPECT_EQ(MessageOf([&] { table.Load(source); }, code), message);
        source.Seek(0);
        EXPECT_EQ(MessageOf([&] { table.LoadFromMemory(source); }, code), message);
    };
    for (const size_t size : {size_t{0}, size_t{11}, size_t{12}, size_t{100}, package.size() - 1})
        expectRefusal(package.substr(0, size), noData);

    for (const size_t field : {4, 8})
        for (const int32_t size : {-1, INT32_MIN, INT32_MAX}) {
            std::string lying = package;
            std::memcpy(&lying[field], &size, sizeof size);
            expectRefusal(lying, noData);
        }

    const struct {
        const char* from;
        const char* to;
        std::string message;
    } cases[] = {
        {"size=\"14\"", "size=\"99\"", noData},
        {"size=\"14\"", "size=\"-1\"", noData},
        {"offset=\"0\"", "offset=\"-\"", "nothing thrown"},
        {"offset=\"0\"", "Offset=\"9\"", "nothing thrown"},
        {"offset=\"0\"", "offzet=\"0\"", "Could not find required attribute (offset)."},
    };
    for (const auto& test : cases) {
        std::string changed = package;
        changed.replace(changed.find(test.from), std::strlen(test.from), test.to);
        expectRefusal(changed, test.message);
    }
}
