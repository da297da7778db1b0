#include "gui/descriptions/RDescribedElement.h"

#include <algorithm>

#include "values/RNumberText.h"

namespace {

// Returns the path of an element. It contains a number if there are several siblings with the same name.
RString FindPath(const RXMLItem& item) {
    const RXMLItem* const parent = item.GetParent();
    const RString step = "/" + item.GetName();
    if (!parent) return step;
    int32_t count = 0;
    int32_t number = 0;
    for (const auto& sibling : parent->GetSubItems()) {
        if (!sibling->GetName().EqualsNoCase(item.GetName())) continue;
        ++count;
        if (sibling.get() == &item) number = count;
    }
    return FindPath(*parent) + step + (count > 1 ? RFormat("[{0}]", number) : RString());
}

// More remarks would help nobody.
constexpr size_t maximalRemarkCount = 100;

}  // namespace

// --- RDescribedValue -------------------------------------------------------------------------------------

void RDescribedValue::Remark(const RString& remark) const {
    if (remarks.size() >= maximalRemarkCount) return;
    RString path = FindPath(item);
    for (const RAttribute& attribute : item.GetAttributes())
        if (&attribute.value == &text) path += "/@" + attribute.name;
    remarks.push_back({path, remark});
}

int64_t RDescribedValue::ToInteger() const {
    int32_t length = 0;
    const int64_t number = text.ToInteger(10, &length);
    if (text.IsEmpty() || length < text.Length()) Remark(RFormat("\"{0}\" is no whole number.", text));
    if (number < -limit || number > limit)
        Remark(RFormat("{0} is too much; {1} is the limit.", text, number < 0 ? -limit : limit));
    return std::clamp(number, -limit, limit);
}

double RDescribedValue::ToNumber() const {
    double number = 0;
    if (!RTextToNumber(text, number)) Remark(RFormat("\"{0}\" is no number.", text));
    constexpr double maximum = 1e9;  // so that differences stay finite
    return std::clamp(number, -maximum, maximum);
}

void RDescribedValue::RemarkOnName(int32_t count, RString (*getName)(int32_t index)) const {
    RStringList names;
    for (int32_t index = 0; index < count; ++index)
        names.push_back(getName(index));
    Remark(RFormat("\"{0}\" is unknown. There are: {1}.", text, names.Join(", ")));
}

// --- RDescribedElement -----------------------------------------------------------------------------------

std::optional<RDescribedValue> RDescribedElement::Find(const char* key, int64_t limit) {
    knownKeys.push_back(RString::FromStaticText(key));
    return FindCommon(key, limit);
}

std::optional<RDescribedValue> RDescribedElement::FindCommon(const char* key, int64_t limit) {
    const RString* const text = item.FindAttribute(RString::FromStaticText(key));
    if (!text) return {};
    used.push_back(text);
    return std::optional<RDescribedValue>(std::in_place, *text, limit, item, remarks);
}

RString RDescribedElement::GetRequiredText(const char* key) {
    item.GetRequiredAttribute(RString::FromStaticText(key));
    return GetText(key);
}

void RDescribedElement::Remark(const RString& remark) const {
    if (remarks.size() < maximalRemarkCount) remarks.push_back({FindPath(item), remark});
}

// An exception passes through all elements around this one, but only the innermost one adds a remark.
void RDescribedElement::RemarkOnFailure(const RException& failure) const {
    const RString& reason = failure.GetMessageText();
    if (remarks.empty() || remarks.back().text != reason) remarks.push_back({FindPath(item), reason});
}

bool RDescribedElement::IsUsed(const void* part) const {
    return std::find(used.begin(), used.end(), part) != used.end();
}

void RDescribedElement::RemarkOnUnknown(const RString& kind, const RStringList& unknown,
                                        const RStringList& known) const {
    if (unknown.empty()) return;
    const RString hint = known.empty() ? RString() : RFormat(" Its own are: {0}.", known.Join(", "));
    Remark(RFormat("Unknown {0}: {1}.", kind, unknown.Join(", ")) + hint);
}

void RDescribedElement::RemarkOnRest() const {
    RStringList keys;
    for (const RAttribute& attribute : item.GetAttributes())
        if (!IsUsed(&attribute.value)) keys.push_back(attribute.name);
    RemarkOnUnknown("attributes", keys, knownKeys);
    RStringList parts;
    for (const auto& part : item.GetSubItems())
        if (!IsUsed(part.get())) parts.push_back(part->GetName());
    RemarkOnUnknown("elements", parts, knownParts);
    if (!item.GetText().IsEmpty())
        Remark(RFormat("The text \"{0}\" stands in no attribute.", item.GetText()));
}
