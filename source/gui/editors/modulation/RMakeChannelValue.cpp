#include "gui/editors/modulation/RMakeChannelValue.h"

#include "foundation/texts/RTranslate.h"
#include "values/RValueChoice.h"

std::shared_ptr<RValue> RMakeChannelValue() {
    constexpr int32_t count = 16;
    RStringList names;
    names.Append(RTranslate("All"));
    for (int32_t channel = 1; channel <= count; ++channel)
        names.Append(RString::FromInteger(channel));
    return std::make_shared<RValueList>(0, std::move(names));
}
