#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <string_view>

#include "foundation/RException.h"
#include "streams/ClipboardTurn.h"
#include "streams/RClipboard.h"
#include "streams/RHexaStream.h"
#include "streams/RMemoryStream.h"
#include "streams/RStdFileStream.h"
#include "streams/RZLibStream.h"
#include "streams/TestDisk.h"
#include "streams/xml/DescribeXML.h"
#include "streams/xml/RXMLItem.h"

namespace {

// Returns the tree of a document as text, or the error that loading gives.
std::string Load(std::string_view document, const RString& formerName = "") {
    RMemoryStream stream;
    stream.AttachBuffer(document.data(), static_cast<int32_t>(document.size()));
    RXMLItem item(formerName);
    try {
        return item.LoadFromStream(stream) ? Describe(item) : "nothing";
    } catch (const RException& exception) {
        return exception.GetMessageText().ConvertToUTF8() +
               (exception.GetCode() == RException::InvalidData ? " (256)" : " (0)");
    }
}

std::string Save(const RXMLItem& item, bool compact) {
    RMemoryStream stream;
    item.SaveToStream(stream, compact);
    return *stream.GetBuffer();
}

// Settings with everything that a document can hold.
RXMLItem MakeSettings() {
    RXMLItem settings("settings");
    settings.SetAttribute("name", RString::FromUTF8("a < b & \"c\"\n'd' \t\xC3\xA9"));
    settings.SetAttributeDouble("gain", -0.123456789012);
    settings.SetAttribute("?odd", "a damaged file can have such a name");
    settings.SetText("some text & more of it than the sixty characters that fit into one line, <wrapped>");
    for (int32_t index = 0; index < 3; ++index) {
        RXMLItem* const band = settings.AppendSubItem("band");
        band->SetAttributeInt("index", index);
        band->AppendSubItem("filter")->SetText("x");
        band->AppendSubItem("empty");
    }
    return settings;
}

}  // namespace

TEST(RXMLDocument, ReadsTheWholeDialect) {
    const struct {
        const char* document;
        const char* result;
    } cases[] = {
        {"", "nothing"},
        {" \n\r\n\t ", "nothing"},
        {"<a/>", "a"},
        {"<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<a z=\"1\" B=\"2\" c=''/>", "a B=2 c='' z=1"},
        {"<a A=1 b=5 a=3 a=4/>", "a a=4 b=5"},
        {"<root>text<child/>more</root>", "root 'text more' (child)"},
        {"<a>  a   b\n\t\tc  </a>", "a 'a b c'"},
        {"<a x=\"a  b\r\nc\" y=5 z = \"1\" />", "a x=a  bc y=5 z=1"},
        {"<a><!-- <b> - -- > --><![CDATA[ x < y\n&amp; ]]><!DOCTYPE c></a>", "a 'x < y &amp;'"},
        {"<A><b></B></a>garbage <", "A (b)"},
        {"<a x=\"&amp;lt;&LT;&gt;&apos;&quot;\">&copy; &amp &ampx; &;&</a>",
         "a x=&lt;<>'\" '&copy; &amp &ampx; &;&'"},
        {"<a x=\"&#65;&#x42;&#100;&#xE9;&#128512;&#0;&#xD800;&#x110000;&#-5;&#;&#x;\"/>",
         "a x=ABd\xC3\xA9\xF0\x9F\x98\x80&#0;&#xD800;&#x110000;&#-5;&#;&#x;"},
        {"<?xml encoding=\"iso-8859-2\"?>\n<a x=\"\xA1\"/>", "a x=\xC4\x84"},
        {"\xEF\xBB\xBF<a/>", "a"},

        {"<a", "Invalid file contents. Invalid character found where attribute expected. (256)"},
        {"<a x=\"", "Invalid file contents. Invalid character found where attribute expected. (256)"},
        {"<a b>", "Invalid file contents. Invalid character found where attribute expected. (256)"},
        {"<a x=\"1\n\n2", "Invalid file contents. No ending delimiter found. (256)"},
        {"<!-- x", "Invalid file contents. No ending delimiter found. (256)"},
        {"<![CDATA[ x ]] >", "Invalid file contents. No ending delimiter found. (256)"},
        {"<!DOCTYPE", "Invalid file contents. No ending delimiter found. (256)"},
        {"<a><b></a>", "Invalid file contents. Invalid closing element name. (256)"},
        {"</a>", "Invalid file contents. Invalid closing element name. (256)"},
        {"<a></a b>", "Invalid file contents. Invalid closing element syntax. (256)"},
        {"<", "Invalid file contents. No element name found. (256)"},
        {"<\xF7\xBF\xBF\xBF/>", "Invalid file contents. No element name found. (256)"},
        {"<a b\xED\xA0\x80=1/>",
         "Invalid file contents. Invalid character found where attribute expected. (256)"},
        {"<a =5>", "Invalid file contents. Special character found where attribute expected. (256)"},
        {"<a /b>", "Invalid file contents. Invalid element finishing sequence. (256)"},
        {"<?xml ? a>", "Invalid file contents. Invalid special element sequence. (256)"},
        {"<a><b/>", "Invalid file contents. No closing element found. (256)"},
        {"<?xml encoding=\"ebcdic\"?><a/>", "No codec found for encoding ebcdic. (0)"},
        {"text <a/>", "Text outside of any element. (0)"},
        {"<!-- x -->", "The XML does not contain any elements. (0)"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Load(test.document), test.result) << test.document;

    EXPECT_EQ(Load("<!-- x -->", "former"), "nothing");
}

TEST(RXMLDocument, LoadsIntoASubItemWithoutTouchingItsParent) {
    RXMLItem root("root");
    RXMLItem* const place = root.AppendSubItem("old");
    const std::string_view document = "<new><a/></new><more/></root>";
    RMemoryStream stream;
    stream.AttachBuffer(document.data(), static_cast<int32_t>(document.size()));
    EXPECT_TRUE(place->LoadFromStream(stream));
    EXPECT_EQ(Describe(root), "root (new (a))");
}

TEST(RXMLDocument, WritesBothLayouts) {
    RXMLItem settings("settings");
    settings.SetAttribute("version", "2");
    settings.SetText("some text");
    RXMLItem* const band = settings.AppendSubItem("band");
    band->SetAttribute("id", "1");
    band->SetAttribute("gain", "a < b & \"c\"\n'");
    EXPECT_EQ(Save(settings, false),
              "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
              "<settings version=\"2\">\n"
              "\tsome text\n"
              "\t<band gain=\"a &lt; b &amp; &quot;c&quot;&#10;&apos;\" id=\"1\"/>\n"
              "</settings>\n");
    band->SetAttribute("gain", "0.5");
    band->AppendSubItem("deep")->AppendSubItem("deeper");
    EXPECT_EQ(Save(settings, true),
              "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
              "<settings version=\"2\">some text<band gain=\"0.5\" id=\"1\"><deep><deeper/></deep></band>\n"
              "</settings>\n");
}

TEST(RXMLDocument, WrapsLongTextsAndStopsIndentingAtLevel32) {
    const auto lineOf = [](const std::string& document, int32_t line) {
        size_t start = 0;
        for (; line > 0; --line)
            start = document.find('\n', start) + 1;
        return document.substr(start, document.find('\n', start) - start);
    };
    RXMLItem item("a");
    const std::string text = std::string(30, 'x') + " " + std::string(44, 'y') + " " + std::string(24, 'z');
    item.SetText(RString::FromUTF8(text));
    EXPECT_EQ(lineOf(Save(item, false), 2), "\t" + text.substr(0, 75));
    EXPECT_EQ(lineOf(Save(item, false), 3), "\t" + text.substr(76));

    RXMLItem* deepest = &item;
    item.SetText("");
    for (int32_t level = 1; level <= 40; ++level)
        deepest = deepest->AppendSubItem("b");
    deepest->SetText("t");
    EXPECT_EQ(lineOf(Save(item, false), 1 + 31), std::string(31, '\t') + "<b>");
    EXPECT_EQ(lineOf(Save(item, false), 1 + 40), std::string(32, '\t') + "<b>");
    EXPECT_EQ(lineOf(Save(item, false), 1 + 41), std::string(33, '\t') + "t");
}

TEST(RXMLDocument, EveryWayOfSavingLoadsAsTheSameTree) {
    const RXMLItem settings = MakeSettings();
    const std::string whole = Describe(settings);
    for (const bool compact : {false, true})
        EXPECT_EQ(Load(Save(settings, compact)), whole);

    RMemoryStream stream;
    stream.Write("ten bytes.", 10);
    settings.SaveToCompressedStream(stream);
    EXPECT_LT(stream.GetSize(), static_cast<int64_t>(Save(settings, true).size()));
    settings.SaveToStream(stream);
    RXMLItem loaded;
    stream.Seek(10);
    EXPECT_TRUE(loaded.LoadFromCompressedStream(stream));
    EXPECT_EQ(Describe(loaded), whole);

    const std::string plain = "ten bytes.<a/>";
    stream.AttachBuffer(plain.data(), static_cast<int32_t>(plain.size()));
    stream.Seek(10);
    EXPECT_TRUE(loaded.LoadFromCompressedStream(stream));
    EXPECT_EQ(Describe(loaded), "a");
}

TEST(RXMLDocument, EveryCharacterSurvivesInAValue) {
    // All characters except those that the text encodings drop: 0, the carriage return, the byte-order mark,
    // half characters.
    RXMLItem item("item");
    std::u16string value;
    for (int32_t unit = 1; unit < 0x10000; ++unit) {
        if (unit != u'\r' && unit != 0xFEFF && (unit < 0xD800 || unit > 0xDFFF))
            value += static_cast<char16_t>(unit);
        if (unit % 1000 == 0) value += u"\xD83D\xDE00";
    }
    item.SetAttribute("value", RString::FromWideText(value));
    RMemoryStream stream;
    item.SaveToCompressedStream(stream);
    stream.Seek(0);
    RXMLItem loaded;
    EXPECT_TRUE(loaded.LoadFromCompressedStream(stream));
    EXPECT_TRUE(loaded.GetAttribute("value").ToWide() == value);
}

TEST(RXMLDocument, ACutDocumentNeverPassesAsWhole) {
    // The padding lets the document end with an unpacked block, before the checksum is reached.
    RXMLItem settings = MakeSettings();
    const size_t missing = 4096 - Save(settings, true).size() % 4096;
    settings.SetAttribute("padding", RString::FromUTF8(std::string(missing - strlen(" padding=\"\""), 'x')));
    ASSERT_EQ(Save(settings, true).size() % 4096, 0u);
    RMemoryStream packed;
    settings.SaveToCompressedStream(packed);
    for (const std::string& document : {Save(settings, false), Save(settings, true), *packed.GetBuffer()}) {
        const size_t whole = document.back() == '\n' ? document.size() - 1 : document.size();
        for (size_t size = 0; size < whole; ++size) {
            RMemoryStream stream;
            stream.AttachBuffer(document.data(), static_cast<int32_t>(size));
            RXMLItem item;
            bool loaded = false;
            try {
                loaded = item.LoadFromCompressedStream(stream);
            } catch (const RException& exception) {
                EXPECT_FALSE(exception.GetMessageText().IsEmpty());
            }
            EXPECT_FALSE(loaded) << size << " bytes of " << document.size();
        }
    }
}

TEST(RXMLDocument, RefusesWhatCouldNotBeReadBack) {
    RXMLItem settings("settings");
    RXMLItem* const band = settings.AppendSubItem("band");
    RMemoryStream stream;
    const auto expectRefusal = [&](const char* message) {
        try {
            settings.SaveToStream(stream);
            ADD_FAILURE() << message;
        } catch (const RException& exception) {
            EXPECT_EQ(exception.GetMessageText(), message);
        }
    };

    band->SetName("");
    expectRefusal("XML entity cannot have empty name.");
    for (const char* name : {"my band", "a/b", "a=b", "<a", "?a", "!"}) {
        band->SetName(RString::FromStaticText(name));
        expectRefusal(("XML entity cannot have the name \"" + std::string(name) + "\".").c_str());
    }
    for (const char16_t* halfCharacter : {u"\xD83D", u"\xDE00", u"\xDE00\xD83D",
                                          u"\xD83D"
                                          u"b"}) {
        band->SetName(RString::FromWideText(halfCharacter));
        EXPECT_THROW(settings.SaveToStream(stream), RException);
    }
    band->SetName("band");
    band->SetAttribute("x y", "1");
    expectRefusal("XML entity cannot have the name \"x y\".");
    band->RemoveAttribute("x y");
    band->SetAttribute("?", "1");
    expectRefusal("XML entity cannot have the name \"?\".");
    band->RemoveAttribute("?");

    RXMLItem* deepest = band;
    for (int32_t level = 3; level <= 1000; ++level)
        deepest = deepest->AppendSubItem("a");
    EXPECT_EQ(Load(Save(settings, true)), Describe(settings));
    deepest->AppendSubItem("a");
    expectRefusal("XML entities are nested too deeply.");
}

TEST(RXMLDocument, SurvivesHostileNesting) {
    std::string document;
    for (int32_t level = 0; level < 100000; ++level)
        document += "<a>";
    EXPECT_EQ(Load(document), "Invalid file contents. Elements are nested too deeply. (256)");
}

// A few kilobytes in a song can unpack to millions of elements. They must not keep a host busy for minutes.
TEST(RXMLDocument, RefusesWhatTakesTooMuchMemoryAndTime) {
    const auto pack = [](std::string_view element, size_t count) {
        std::string document = "<settings gain=\"1\">";
        for (size_t index = 0; index < count; ++index)
            document += element;
        document += "</settings>";
        RMemoryStream packed;
        RZLibStream packer;
        packer.Open(&packed, true);
        packer.Write(document.data(), static_cast<int32_t>(document.size()));
        packer.Finish();
        packer.Close();
        return packed.GetBuffer();
    };
    const auto loads = [](const RSharedBuffer& packed) {
        RMemoryStream stream;
        stream.AttachSharedBuffer(packed);
        RXMLItem item;
        try {
            return item.LoadFromCompressedStream(stream);
        } catch (const RException&) {
            return false;
        }
    };
    EXPECT_TRUE(loads(pack("<a b=\"1\" c=\"2\"/>", 50'000)));
    EXPECT_FALSE(loads(pack("<a/>", RXMLItem::compressedPartLimit)));
    EXPECT_FALSE(loads(pack("<a b=\"1\" c=\"2\"/>", RXMLItem::compressedPartLimit / 2)));
}

TEST(RXMLDocument, LoadsAHundredThousandAttributesAndComments) {
    std::string document = "<a";
    for (int32_t number = 200000; number > 100000; --number)
        document += " x" + std::to_string(number) + "=1";
    document += " x100001=2>";
    for (int32_t comment = 0; comment < 100000; ++comment)
        document += "<!---->";
    document += "</a>";
    RMemoryStream stream;
    stream.AttachBuffer(document.data(), static_cast<int32_t>(document.size()));
    RXMLItem item;
    EXPECT_TRUE(item.LoadFromStream(stream));
    EXPECT_EQ(item.GetAttributes().Count(), 100000);
    EXPECT_EQ(item.GetAttributes().front().value, "2");
    EXPECT_EQ(item.GetAttributes().back().name, "x200000");
}

TEST(RXMLDocument, TravelsThroughTheClipboard) {
    const ClipboardTurn turn;
    const int32_t format = RRegisterClipboardFormat("VarnelleXMLTest");
    EXPECT_EQ(RRegisterClipboardFormat("VarnelleXMLTest"), format);
    const RXMLItem settings = MakeSettings();
    settings.SaveToClipboard(format);
    RXMLItem loaded;
    EXPECT_TRUE(loaded.LoadFromClipboard(format));
    EXPECT_EQ(Describe(loaded), Describe(settings));
    try {
        static_cast<void>(loaded.LoadFromClipboard(RRegisterClipboardFormat("VarnelleOtherTest")));
        ADD_FAILURE();
    } catch (const RException& exception) {
        EXPECT_EQ(exception.GetMessageText(), "No data present in clipboard.");
    }
}

TEST(RXMLDocument, AFailedSaveLeavesTheOldFile) {
    const TestDisk disk;
    const RString path = disk / "settings.xml";
    const RXMLItem settings = MakeSettings();
    const std::string whole = Describe(settings);
    settings.SaveToFile(path);

    const auto expectWhole = [&] {
        RXMLItem loaded;
        EXPECT_TRUE(loaded.LoadFromFile(path));
        EXPECT_EQ(Describe(loaded), whole);
    };
    expectWhole();

    RXMLItem larger = settings;
    for (int32_t copy = 0; copy < 100; ++copy)
        larger.CopyFrom(settings);
    disk.GetFull(1000);
    EXPECT_THROW(larger.SaveToFile(path), RException);
    EXPECT_THROW(larger.SaveToCompressedFile(path), RException);
    disk.GetFull(INT64_MAX);
    expectWhole();

    larger.AppendSubItem("not a name");
    EXPECT_THROW(larger.SaveToFile(path), RException);
    expectWhole();

    RXMLItem("small").SaveToFile(path);
    RXMLItem loaded("former");
    loaded.SetText("text");
    EXPECT_TRUE(loaded.LoadFromFile(path));
    EXPECT_EQ(Describe(loaded), "small");
    { RStdFileStream emptied(path, RFileMode::Create); }
    EXPECT_FALSE(loaded.LoadFromFile(path));
    EXPECT_EQ(Describe(loaded), "small");
    RFile::DeleteFile(path);
    EXPECT_THROW(static_cast<void>(loaded.LoadFromFile(path)), RException);
}

TEST(RXMLDocument, HoldsBytesAsHexadecimalText) {
    const struct {
        std::string bytes;
        bool compressed;
        const char* text;
    } cases[] = {
        {"", false, ""},
        {"", true, "78DA030000000001"},
        {std::string("\0\x7F\xFF", 3), false, "007FFF"},
        {"abc", true, "78DA4B4C4A0600024D0127"},
    };
    for (const auto& test : cases) {
        RXMLItem item;
        const auto count = static_cast<int32_t>(test.bytes.size());
        item.SetBinaryValue(test.bytes.data(), count, test.compressed);
        EXPECT_EQ(item.GetText(), test.text);
        item.SetText(item.GetText().LowerCase());
        std::string read(test.bytes.size(), '?');
        item.GetBinaryValue(read.data(), count, test.compressed);
        EXPECT_EQ(read, test.bytes);
    }

    RXMLItem item;
    char buffer[] = "????";
    item.SetText("4142");
    item.GetBinaryValue(buffer, 4, false);
    EXPECT_STREQ(buffer, "AB??");
    item.SetText("4142434445");
    item.GetBinaryValue(buffer, 4, false);
    EXPECT_STREQ(buffer, "ABCD");
    item.SetBinaryValue("abc", 3, true);
    EXPECT_THROW(item.GetBinaryValue(buffer, 4, true), RException);
    item.SetText("4x");
    EXPECT_THROW(item.GetBinaryValue(buffer, 1, false), RException);

    // A whole document as a value, larger than any buffer that it passes through.
    RXMLItem value = MakeSettings();
    for (int32_t copy = 0; copy < 100; ++copy)
        value.CopyFrom(MakeSettings());
    for (const bool compressed : {false, true}) {
        item.SetXMLValue(value, compressed);
        RMemoryStream stream;
        stream.Write("ten bytes.", 10);
        item.ReadBinaryValue(stream, compressed);
        EXPECT_EQ(stream.GetPosition(), 10);
        RXMLItem loaded;
        EXPECT_TRUE(loaded.LoadFromStream(stream));
        EXPECT_EQ(Describe(loaded), Describe(value));

        // Presets are read in this way, directly from their digits.
        const std::string text = item.GetText().ConvertToNarrow();
        stream.AttachBuffer(text.data(), static_cast<int32_t>(text.size()));
        RHexaStream bytes(stream);
        EXPECT_TRUE(loaded.LoadFromCompressedStream(bytes));
        EXPECT_EQ(Describe(loaded), Describe(value));
    }
}
