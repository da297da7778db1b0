#include "plugin/effects/RPluginParameter.h"

#include <gtest/gtest.h>

namespace {

constexpr const char* entries[] = {"Parallel", "Serial"};

}  // namespace

TEST(RPluginParameter, LoadsWhatSettingsMayHold) {
    using Value = RParameterValue;
    const auto fraction = Value::MakeFloat(0, 1, 0.5);
    const auto order = Value::MakeInteger(1, 10, 4);
    const auto mode = Value::MakeEnum(entries, 0);
    const auto freeze = Value::MakeSwitch(false);
    const struct {
        Value value;
        RString attribute;  // if this is empty, the settings have no attribute
        RString stored;
        RString saved;
    } cases[] = {
        {Value::MakeFloat(0, 1, 0.123456789), {}, {}, "0.123457"},
        {fraction, "parameterid1", "0.1234567890123456", "0.123456789012"},
        {fraction, "parameterid1", "7", "1"},
        {Value::MakeFloat(0.2, 1, 0.5), "parameterid1", "loud", "0.5"},
        {fraction, "parameterid1", "0,25", "0.5"},
        {fraction, "parameterid1", "nan", "0.5"},
        {order, {}, {}, "4"},
        {order, "parameterid1", "-3", "1"},
        {order, "parameterid1", "inf", "4"},
        {order, "parameterid1", "99999999999", "10"},
        {mode, "parameterid1Enum", "SERIAL", "Serial"},
        {mode, "parameterid1Enum", "Sideways", "Parallel"},
        {mode, "parameterid1", "7", "Serial"},
        {mode, "parameterid1", "-3", "Parallel"},
        {freeze, "parameterid1", "2", "2"},
        {freeze, "parameterid1", "-1", "255"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.stored.ConvertToUTF8());
        RPluginParameter parameter{.id = "id1", .value = test.value};
        RXMLItem item;
        if (!test.attribute.IsEmpty()) item.SetAttribute(test.attribute, test.stored);
        parameter.Load(item);
        RXMLItem saved;
        parameter.Save(saved);
        ASSERT_EQ(saved.GetAttributes().size(), 1u);
        EXPECT_EQ(saved.GetAttributes().front().value, test.saved);
    }
}
