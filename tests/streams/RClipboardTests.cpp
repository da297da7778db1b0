#include "streams/RClipboard.h"

#include <gtest/gtest.h>

#include "foundation/RException.h"
#include "streams/ClipboardTurn.h"

TEST(RClipboardTests, CarriesTexts) {
    const ClipboardTurn turn;
    const RString text = RString::FromUTF8("Écho 𝄞 4.5 dB");
    RSetClipboardText(text);
    EXPECT_EQ(RGetClipboardText(), text);

    // Texts of older programs, and of programs that leave bytes after the end.
    RSetClipboardData(1, std::make_shared<const std::string>("plain\0rest", 10));
    EXPECT_EQ(RGetClipboardText(), "plain");
    RSetClipboardData(13, std::make_shared<const std::string>("a\0b\0c", 5));
    EXPECT_EQ(RGetClipboardText(), "ab");

    RSetClipboardData(RRegisterClipboardFormat("Other"), std::make_shared<const std::string>("x"));
    EXPECT_THROW(RGetClipboardText(), RException);
}
