#include "gui/styles/RStylePackageReader.h"

#include <gtest/gtest.h>

#include "MessageOf.h"
#include "foundation/RException.h"

namespace {

// Returns a grey picture. Its file needs 5 bytes for 128 pixels.
std::string MakePicture(int32_t width, int32_t height) {
    std::string file(18, '\0');
    file[2] = 10;
    file[12] = static_cast<char>(width);
    file[13] = static_cast<char>(width >> 8);
    file[14] = static_cast<char>(height);
    file[15] = static_cast<char>(height >> 8);
    file[16] = 32;
    for (int32_t i = 0; i < width * height; i += 128)
        file += "\xFF\x80\x80\x80\xFF";
    return file;
}

// Loads a package with this picture, and with these attributes in its definition.
void Load(RResourceTable& package, const std::string& attributes, const std::string& picture) {
    const std::string table = "<style " + attributes +
                              "><resources><resource id=\"picture\" offset=\"0\" size=\"" +
                              std::to_string(picture.size()) + "\"/></resources></style>";
    RMemoryStream file;
    for (const size_t number : {size_t{0}, table.size(), picture.size()}) {
        const auto size = static_cast<int32_t>(number);
        file.Write(&size, 4);
    }
    for (const std::string& part : {table, picture})
        file.Write(part.data(), static_cast<int32_t>(part.size()));
    file.Seek(0);
    package.Load(file);
}

}  // namespace

// A file of a few kilobytes can ask for gigabytes.
TEST(RStylePackageReader, RefusesPicturesThatAreTooLarge) {
    const auto load = [](const std::string& attributes, RSize size, int times) {
        RResourceTable package;
        Load(package, attributes, MakePicture(size.width, size.height));
        const RStylePackageReader source(package);
        for (int i = 0; i < times; ++i)
            source.LoadStyleImage("picture", RStylePackageReader::Proportions::Free);
    };
    constexpr char message[] = "Invalid file contents. The pictures are too large.";
    load("", {4096, 100}, 1);
    EXPECT_EQ(MessageOf([&] { load("", {5000, 1}, 1); }, RException::InvalidData), message);
    EXPECT_EQ(MessageOf([&] { load("ResizeX=\"4\"", {2000, 1}, 1); }, RException::InvalidData), message);
    EXPECT_EQ(MessageOf([&] { load("", {4000, 4000}, 100); }, RException::InvalidData), message);
}
