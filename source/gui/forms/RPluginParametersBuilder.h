#pragma once

#include <vector>

#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RPluginParameters.h"

// Fills an area with the controls of an effect's parameters: first those that belong to no group, then rows
// of groups below them.
class RPluginParameters::Builder {
public:
    Builder(RPluginParameters& owner, const RParameterRows& parameterRows, RControl& emptyArea,
            bool isForAdvanced)
        : panel(owner), rows(parameterRows), area(emptyArea), isAdvanced(isForAdvanced) {}

    void Build();

private:
    std::vector<RPluginParameter*> GetOrder() const;
    bool IsInView(const RPluginParameter& parameter) const;
    int32_t GetColumns(const RPluginParameter& parameter) const;

    RPanel& AddToRow(const RString& name, bool hasFrame);
    void BeginGrid(int32_t parameterColumns);

    void Add(RPluginParameter& parameter, int32_t index);
    void AddGroup(RPluginParameter& group, const RString& number);
    void AddCaptionSwitch(RPluginParameter& parameter, RControl& groupPanel, const RString& name,
                          const RString& text, RContentImage icon, const RString& help);
    void Connect(RPluginParameter& parameter, RControl& control, RControl& shownControl);

    RPluginParameters& panel;
    const RParameterRows& rows;
    RControl& area;
    const bool isAdvanced;                 // builds the window with the advanced settings
    RControl* container = &area;           // gets the next controls
    RControl* captionedControl = nullptr;  // the last group with a frame
    RLayoutTop* row = nullptr;             // the current row of groups
    int32_t defaultColumns = 1;            // for groups that don't specify it
};
