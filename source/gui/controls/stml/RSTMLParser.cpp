#include "gui/controls/stml/RSTMLParser.h"

#include <algorithm>

#include "foundation/RException.h"
#include "foundation/texts/RCharacters.h"

namespace {

// Limits, because the mark-up may come from files.
constexpr int32_t maximalLength = 10000;  // of anything, in pixels or percent
constexpr size_t maximalRowDepth = 8;     // of nested rows
constexpr int32_t maximalReplayDepth = 16;
constexpr int32_t maximalReplayedElements = 10000;

// --- Values ----------------------------------------------------------------------------------------------

int32_t ParseInteger(const RString& text) {
    return static_cast<int32_t>(text.ToInteger());
}
int32_t ParsePixels(const RString& text) {
    return static_cast<int32_t>(std::clamp<int64_t>(text.ToInteger(), 0, maximalLength));
}
bool ParseFlag(const RString& text) {
    return text.ToInteger() != 0;
}
uint8_t ParseByte(const RString& text) {
    return static_cast<uint8_t>(text.ToInteger());
}
uint8_t ParseHexByte(const RString& text) {
    return static_cast<uint8_t>(text.ToInteger(16));
}
double ParseNumber(const RString& text) {
    return text.ToDouble();
}
RSTMLLength ParseLength(const RString& text) {
    if (!text.IsEmpty() && !RIsDigit(text[0]))
        return {RSTMLLength::StyleSpace, static_cast<int32_t>(RParseEnum<RStdSpace>(text))};
    return {text.FindChar(u'%') >= 0 ? RSTMLLength::Percent : RSTMLLength::Pixels, ParsePixels(text)};
}
// Four characters, which identify an image that was added by code.
int32_t ParseKey(const RString& text) {
    uint32_t key = 0;
    for (int32_t index = 0; index < std::min(text.Length(), 4); ++index)
        key |= (text[index] & 255u) << (8 * index);
    return static_cast<int32_t>(key);
}

// If the attribute is missing, the target keeps its value.
template <class T, class Parser>
void Read(const RAttributeList& attributes, const RString& name, T& target, Parser parse) {
    const int32_t index = attributes.FindSorted(name);
    if (index >= 0) target = parse(attributes[static_cast<size_t>(index)].value);
}

void ReadBackground(const RAttributeList& attributes, RSTMLItem::Background& background) {
    Read(attributes, "invert", background.isInverted, ParseFlag);
    Read(attributes, "fillalpha", background.textColorAlpha, ParseHexByte);
    Read(attributes, "fill", background.color, RColor::FromHexText);
}

void ReadBorder(const RAttributeList& attributes, RSTMLBorder& border) {
    Read(attributes, "border", border.width, ParsePixels);
    Read(attributes, "borderalpha", border.alpha, ParseHexByte);
}

void ReadLayout(const RAttributeList& attributes, RSTMLObject& object) {
    Read(attributes, "width", object.width, ParseLength);
    Read(attributes, "height", object.height, ParseLength);
    Read(attributes, "align", object.horizontalAlignment, RParseEnum<RHorizontalObjectLayout>);
    Read(attributes, "valign", object.verticalAlignment, RParseEnum<RVerticalObjectLayout>);
}

void ReadObject(const RAttributeList& attributes, RSTMLImage& image) {
    Read(attributes, "id", image.key, ParseKey);
    Read(attributes, "number", image.key, ParseInteger);
    Read(attributes, "icon", image.image, RParseEnum<RStdIcon>);
    Read(attributes, "bitmap", image.image, RParseEnum<RStdBitmap>);
}
void ReadObject(const RAttributeList& attributes, RSTMLLine& line) {
    Read(attributes, "size", line.thickness, ParsePixels);
    Read(attributes, "color", line.color, RParseEnum<RStdColor>);
    Read(attributes, "alpha", line.alpha, ParseByte);
    Read(attributes, "hspace", line.horizontalSpace, ParsePixels);
    Read(attributes, "vspace", line.verticalSpace, ParsePixels);
}
void ReadObject(const RAttributeList& attributes, RSTMLRectangle& rectangle) {
    Read(attributes, "color", rectangle.fill, RColor::FromHexText);
    Read(attributes, "bordercolor", rectangle.border, RColor::FromHexText);
}
void ReadObject(const RAttributeList& attributes, RSTMLIndicator& indicator) {
    Read(attributes, "color", indicator.fill, RColor::FromHexText);
    Read(attributes, "bordercolor", indicator.border, RColor::FromHexText);
    Read(attributes, "value", indicator.value, ParseNumber);
    Read(attributes, "min", indicator.minimum, ParseNumber);
    Read(attributes, "max", indicator.maximum, ParseNumber);
    Read(attributes, "middle", indicator.middle, ParseNumber);
}

// --- Tags that choose one of several ---------------------------------------------------------------------

template <class T>
struct Choice {
    const char* tag;
    T value;
};

constexpr Choice<RStdFont> fontTags[] = {{"b", RStdFont::Bold},    {"i", RStdFont::Italic},
                                         {"s", RStdFont::Small},   {"l1", RStdFont::Large1},
                                         {"l2", RStdFont::Large2}, {"l3", RStdFont::Large3},
                                         {"l4", RStdFont::Large4}, {"normal", RStdFont::Normal}};
constexpr Choice<RStdColor> colorTags[] = {{"cd", RStdColor::Text},      {"cred", RStdColor::Red},
                                           {"cgreen", RStdColor::Green}, {"cblue", RStdColor::Blue},
                                           {"clight", RStdColor::Light}, {"cdark", RStdColor::Dark}};
constexpr Choice<RSTMLParagraph::Alignment> alignmentTags[] = {{"left", RSTMLParagraph::Left},
                                                               {"center", RSTMLParagraph::Center},
                                                               {"right", RSTMLParagraph::Right},
                                                               {"justify", RSTMLParagraph::Justify}};

template <class T, size_t count>
const Choice<T>* Find(const Choice<T> (&choices)[count], const RString& tag) {
    const auto* const found = std::find_if(
        std::begin(choices), std::end(choices),
        [&](const Choice<T>& each) { return tag.EqualsNoCase(RString::FromStaticText(each.tag)); });
    return found == std::end(choices) ? nullptr : found;
}

// The first element always remains.
template <class T, class Value>
void PushOrPop(std::vector<T>& stack, bool isClosing, Value value) {
    if (!isClosing)
        stack.emplace_back(value);
    else if (stack.size() > 1)
        stack.pop_back();
}

}  // namespace

// --- Parsing text and tags -------------------------------------------------------------------------------

void RSTMLParser::ParseText(const RString& markup) {
    Parse(markup);
    while (!rows.empty())
        CloseRow();
}

bool RSTMLParser::OnText(const RString& text) {
    if (!container) return false;
    if (!paragraph) StartParagraph();
    RString added = text;
    if (paragraph->runs.size() == 1 && paragraph->runs.front().text.IsEmpty()) added.TrimLeft();
    paragraph->runs.back().text += added;
    return false;
}

bool RSTMLParser::OnElement(const RString& name, RAttributeList& attributes, bool isClosing) {
    if (name.EqualsNoCase("tagset")) {
        isDefining = !isClosing;
        if (!isDefining) return false;
        tagSets.emplace_back();
        Read(attributes, "name", tagSets.back().name, [](const RString& text) { return text; });
        return false;
    }
    Element element{name, std::move(attributes), isClosing};
    if (isDefining)
        tagSets.back().elements.push_back(std::move(element));
    else
        Apply(element);
    return false;
}

void RSTMLParser::Apply(const Element& element) {
    if (!ApplyStyle(element) && !ApplyParagraph(element) && !ApplyTable(element) && !ApplyObject(element))
        Replay(element);
}

// Applies the tags that a tag set defines. The limits also end definitions that contain each other.
void RSTMLParser::Replay(const Element& element) {
    if (replayDepth == maximalReplayDepth) return;
    ++replayDepth;
    const auto play = [this](const Element& recorded) {
        if (replayedElements++ < maximalReplayedElements) Apply(recorded);
    };
    for (const TagSet& set : tagSets) {
        if (!set.name.EqualsNoCase(element.name)) continue;
        if (!element.isClosing) {
            std::for_each(set.elements.begin(), set.elements.end(), play);
            continue;
        }
        for (auto recorded = set.elements.rbegin(); recorded != set.elements.rend(); ++recorded)
            if (!recorded->isClosing) play({recorded->name, {}, true});
    }
    --replayDepth;
}

// --- Styles and paragraphs -------------------------------------------------------------------------------

bool RSTMLParser::ApplyStyle(const Element& element) {
    const auto& [name, attributes, isClosing] = element;
    if (const auto* const font = Find(fontTags, name)) {
        PushOrPop(fonts, isClosing, font->value);
    } else if (const auto* const color = Find(colorTags, name)) {
        PushOrPop(colors, isClosing, color->value);
    } else if (name.EqualsNoCase("ci")) {
        inverseCount += isClosing ? -1 : 1;
    } else if (name.EqualsNoCase("alpha")) {
        uint8_t alpha = 255;
        Read(attributes, "value", alpha, ParseByte);
        PushOrPop(alphas, isClosing, alpha);
    } else {
        return false;
    }
    if (container) StartRun();
    return true;
}

bool RSTMLParser::ApplyParagraph(const Element& element) {
    const auto* const aligned = Find(alignmentTags, element.name);
    if (!aligned && !element.name.EqualsNoCase("p")) return false;
    if (element.isClosing) {
        paragraph = nullptr;
        return true;
    }
    if (aligned) alignment = aligned->value;
    if (!container) return true;
    StartParagraph();
    Read(element.attributes, "singleline", paragraph->isSingleLine, ParseFlag);
    ReadBackground(element.attributes, paragraph->background);
    return true;
}

void RSTMLParser::StartParagraph() {
    paragraph = &container->Add(std::make_unique<RSTMLParagraph>());
    paragraph->alignment = alignment;
    paragraph->isSingleLine = isSingleLine;
    StartRun();
}

void RSTMLParser::StartRun() {
    if (!paragraph) return StartParagraph();
    if (!paragraph->runs.back().text.IsEmpty()) paragraph->runs.emplace_back();
    RSTMLRun& run = paragraph->runs.back();
    run.font = fonts.back();
    run.color = colors.back();
    run.alpha = alphas.back();
    run.isInverse = inverseCount > 0;
}

// --- Tables ----------------------------------------------------------------------------------------------

bool RSTMLParser::ApplyTable(const Element& element) {
    if (element.name.EqualsNoCase("tr"))
        ApplyRow(element);
    else if (element.name.EqualsNoCase("td"))
        ApplyCell(element);
    else if (element.name.EqualsNoCase("li"))
        ApplyListItem(element);
    else
        return false;
    return true;
}

void RSTMLParser::ApplyRow(const Element& element) {
    if (element.isClosing) {
        if (!rows.empty()) CloseRow();
        return;
    }
    RSTMLTableRow* const row = OpenRow();
    if (!row) return;
    Read(element.attributes, "height", row->height, ParseLength);
    Read(element.attributes, "padding", row->padding, ParsePixels);
    Read(element.attributes, "cellspaces", row->cellSpaces, ParsePixels);
    ReadBorder(element.attributes, row->border);
}

void RSTMLParser::ApplyCell(const Element& element) {
    if (rows.empty() || !rows.back()) return;
    if (element.isClosing) {
        container = nullptr;
        paragraph = nullptr;
        return;
    }
    RSTMLTableCell& cell = OpenCell();
    Read(element.attributes, "width", cell.width, ParseLength);
    Read(element.attributes, "valign", cell.verticalAlignment, RParseEnum<RVerticalObjectLayout>);
    Read(element.attributes, "padding", cell.padding, ParsePixels);
    Read(element.attributes, "autosize", cell.isAutoSized, ParseFlag);
    ReadBorder(element.attributes, cell.border);
    ReadBackground(element.attributes, cell.background);
}

// A list item is a row of two cells. The first one has the bullet.
void RSTMLParser::ApplyListItem(const Element& element) {
    if (element.isClosing) {
        if (rows.empty()) throw RException("Index out of range.");
        return CloseRow();
    }
    if (!OpenRow()) return;
    int32_t size = 2;
    Read(element.attributes, "size", size, ParseInteger);

    RSTMLTableCell& bullet = OpenCell();
    bullet.isAutoSized = true;
    bullet.verticalAlignment = RVerticalObjectLayout::Top;  // beside the first line
    AddItem<RSTMLImage>()->image = size == 1   ? RStdIcon::Bullet1
                                   : size == 2 ? RStdIcon::Bullet2
                                               : RStdIcon::Bullet3;
    OpenCell();
}

RSTMLTableRow* RSTMLParser::OpenRow() {
    rows.push_back(rows.size() < maximalRowDepth ? AddItem<RSTMLTableRow>() : nullptr);
    container = nullptr;
    paragraph = nullptr;
    return rows.back();
}

void RSTMLParser::CloseRow() {
    if (rows.back()) rows.back()->ShareWidth();
    rows.pop_back();
    paragraph = nullptr;
    container = &root;
    if (rows.empty()) return;
    const RSTMLTableRow* const outer = rows.back();
    container = outer && !outer->cells.empty() ? outer->cells.back().get() : nullptr;
}

RSTMLTableCell& RSTMLParser::OpenCell() {
    RSTMLTableCell& cell = *rows.back()->cells.emplace_back(std::make_unique<RSTMLTableCell>());
    container = &cell;
    paragraph = nullptr;
    return cell;
}

// --- Objects ---------------------------------------------------------------------------------------------

// Returns null if there is no place for an item.
template <class T>
T* RSTMLParser::AddItem() {
    return container ? &container->Add(std::make_unique<T>()) : nullptr;
}

bool RSTMLParser::ApplyObject(const Element& element) {
    const auto& [name, attributes, isClosing] = element;
    const auto add = [&, &attributes = attributes]<class T>(T* object) {
        if (!object) return;
        ReadLayout(attributes, *object);
        ReadObject(attributes, *object);
    };
    if (name.EqualsNoCase("img")) {
        if (isClosing || !container) return true;
        auto image = std::make_unique<RSTMLImage>();
        add(image.get());
        StartRun();
        paragraph->runs.back().text = " ";
        paragraph->runs.back().object = std::move(image);
        StartRun();
    } else if (name.EqualsNoCase("hline")) {
        if (isClosing) return true;
        add(AddItem<RSTMLLine>());
        paragraph = nullptr;
    } else if (name.EqualsNoCase("rectangle")) {
        if (!isClosing) add(AddItem<RSTMLRectangle>());
    } else if (name.EqualsNoCase("indicator")) {
        if (!isClosing) add(AddItem<RSTMLIndicator>());
    } else {
        return false;
    }
    return true;
}
