// Tests of the names that mark-up and window definitions have for positions.
#include "ExpectNames.h"
#include "MessageOf.h"
#include "gui/controls/stml/RSTMLItem.h"

TEST(StoredNames, OfPositionsAreParsedBackToTheirEntries) {
    ExpectAllToReadBack<RHorizontalObjectLayout, RVerticalObjectLayout, RAlignment>();
}

// Old files hold the numbers, too.
TEST(StoredNames, AlignmentsKeepTheirNumbersAndNames) {
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RAlignment>("left,top")), 5);
    EXPECT_EQ(MessageOf([] { RParseEnum<RAlignment>("top,left"); }),
              "Invalid RAlignment identifier to parse (top,left).");
}
