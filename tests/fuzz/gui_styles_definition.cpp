// Changes any attributes of the library's style. Whatever the numbers are, the style must load or throw, and
// then be able to paint. Each change is a byte for the element, one for the attribute, and a text up to a 0.
#include "PaintEveryControl.h"

namespace {

void Collect(RXMLItem& item, std::vector<RXMLItem*>& all) {
    if (item.GetName().EqualsNoCase("resources")) return;
    all.push_back(&item);
    for (const auto& part : item.GetSubItems())
        Collect(*part, all);
}

void Change(RXMLItem& definition, std::string_view input) {
    std::vector<RXMLItem*> items;
    Collect(definition, items);
    while (input.size() > 2) {
        RXMLItem& item = *items[static_cast<uint8_t>(input[0]) % items.size()];
        const RAttributeList& attributes = item.GetAttributes();
        const auto index = static_cast<uint8_t>(input[1]);
        input.remove_prefix(2);
        const std::string_view text = input.substr(0, input.find('\0'));
        input.remove_prefix(std::min(text.size() + 1, input.size()));
        if (attributes.Count() == 0) continue;
        const RString name = attributes[index % attributes.Count()].name;
        item.SetAttribute(name, RString::FromUTF8(text));
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    RTexturedStyle style;
    style.LoadBuiltInResources();
    LoadAndPaint(style, [&] { Change(style.GetDefinition(), {reinterpret_cast<const char*>(data), size}); });
    return 0;
}
