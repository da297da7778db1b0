#include "foundation/texts/RTranslate.h"

#include "foundation/texts/RTranslationDictionary.h"

namespace {

std::unique_ptr<const RTranslationDictionary> installed;

}  // namespace

RString RTranslate(const RString& text, const RString& context) {
    return installed ? installed->Translate(text, context) : text;
}

int RTranslationDictionary::Entry::Compare(const RString& otherText,
                                           const RString& otherContext) const noexcept {
    const int order = text.CompareNoCase(otherText);
    return order != 0 ? order : context.CompareNoCase(otherContext);
}

void RTranslationDictionary::Add(const RString& text, const RString& context, const RString& translation) {
    const auto position = std::find_if(entries.begin(), entries.end(),
                                       [&](const Entry& entry) { return entry.Compare(text, context) >= 0; });
    entries.insert(position, {text, context, translation});
}

const RString& RTranslationDictionary::Translate(const RString& text, const RString& context) const noexcept {
    const int32_t index = RFindSorted(0, entries.Count() - 1, [&](int32_t candidate) {
        return entries[static_cast<size_t>(candidate)].Compare(text, context);
    });
    return index < 0 ? text : entries[static_cast<size_t>(index)].translation;
}

void RTranslationDictionary::Install(std::unique_ptr<const RTranslationDictionary> dictionary) noexcept {
    installed = std::move(dictionary);
}
