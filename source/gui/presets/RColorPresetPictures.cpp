#include "gui/presets/RColorPresetPictures.h"

#include <algorithm>

#include "foundation/texts/RStringList.h"
#include "gui/controls/RControl.h"
#include "gui/controls/RStyle.h"
#include "gui/raster/RBitmap.h"
#include "streams/xml/RXMLItem.h"

namespace {

// Paints a row of fields. The colour of each field is the attribute with its name.
RContentImage MakeFields(const RXMLItem& settings, const RStringList& names, int32_t width,
                         const RControl& list) {
    const RSize field{list.GetStyle().ScaleX(width), list.GetStyle().ScaleY(24)};
    RBitmap picture({field.width * static_cast<int32_t>(names.size()), field.height});
    for (int32_t y = 0; y < picture.Height(); ++y)
        for (size_t index = 0; index < names.size(); ++index)
            std::fill_n(picture.At(field.width * static_cast<int32_t>(index), y), field.width,
                        RColor::FromHexText(settings.GetAttribute(names[index])));
    return std::make_shared<const RBitmap>(std::move(picture));
}

}  // namespace

RContentImage RMakeColorPresetPicture(const RXMLItem& settings, const RControl& list) {
    return MakeFields(settings, {"value"}, 48, list);
}

RContentImage RMakeStylePresetPicture(const RXMLItem& settings, const RControl& list) {
    return MakeFields(settings, {"value0", "value1", "value2", "value3"}, 24, list);
}
