#pragma once

#include <gtest/gtest.h>

#include <string>

#include "streams/xml/RXMLItem.h"

// Returns the tree on one line, and expects that every subitem knows its parent.
inline std::string Describe(const RXMLItem& item) {
    std::string result = item.GetName().ConvertToUTF8();
    for (const RAttribute& attribute : item.GetAttributes())
        result.append(" ")
            .append(attribute.name.ConvertToUTF8())
            .append("=")
            .append(attribute.value.ConvertToUTF8());
    if (!item.GetText().IsEmpty()) result.append(" '").append(item.GetText().ConvertToUTF8()).append("'");
    const char* separator = " (";
    for (const auto& subItem : item.GetSubItems()) {
        EXPECT_EQ(subItem->GetParent(), &item);
        result.append(separator).append(Describe(*subItem));
        separator = ", ";
    }
    return item.GetSubItems().empty() ? result : result.append(")");
}
