#pragma once

#include "gui/controls/stml/RSTMLParagraph.h"
#include "gui/controls/stml/RSTMLTable.h"
#include "streams/xml/RMLParser.h"

// Parses mark-up into the items of a text. Closing tags need not match: each ends the last style of its kind.
class RSTMLParser : private RMLParser {
public:
    RSTMLParser(RSTMLContainer& newRoot, bool hasSingleLines) : root(newRoot), isSingleLine(hasSingleLines) {}

    void ParseText(const RString& markup);

private:
    struct Element {
        RString name;
        RAttributeList attributes;
        bool isClosing = false;
    };
    struct TagSet {
        RString name;
        std::vector<Element> elements;
    };

    bool OnElement(const RString& name, RAttributeList& attributes, bool isClosing) override;
    bool OnText(const RString& text) override;

    void Apply(const Element& element);
    bool ApplyStyle(const Element& element);
    bool ApplyParagraph(const Element& element);
    bool ApplyTable(const Element& element);
    void ApplyRow(const Element& element);
    void ApplyCell(const Element& element);
    void ApplyListItem(const Element& element);
    bool ApplyObject(const Element& element);
    void Replay(const Element& element);

    void StartParagraph();
    void StartRun();
    RSTMLTableRow* OpenRow();  // returns null if there can't be one here
    void CloseRow();
    RSTMLTableCell& OpenCell();
    template <class T>
    T* AddItem();

    RSTMLContainer& root;
    const bool isSingleLine;

    // The container for new items. Null between the cells of a row.
    RSTMLContainer* container = &root;
    RSTMLParagraph* paragraph = nullptr;
    std::vector<RSTMLTableRow*> rows;  // open rows; null: a row that couldn't be added
    RSTMLParagraph::Alignment alignment = RSTMLParagraph::Justify;

    // Stacks of styles. New text has the last one of each.
    std::vector<std::optional<RStdFont>> fonts{std::nullopt};
    std::vector<std::optional<RStdColor>> colors{std::nullopt};
    std::vector<uint8_t> alphas{255};
    int32_t inverseCount = 0;

    std::vector<TagSet> tagSets;
    bool isDefining = false;  // the last tag set is being defined
    int32_t replayDepth = 0;
    int32_t replayedElements = 0;
};
