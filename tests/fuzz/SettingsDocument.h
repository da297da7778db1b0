#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

// Reads the input of a fuzz target as a settings document. Returns false if it isn't one.
inline bool ReadSettings(const uint8_t* data, size_t size, RXMLItem& item) {
    RMemoryStream document;
    document.AttachBuffer(data, static_cast<int32_t>(size));
    try {
        return item.LoadFromStream(document);
    } catch (const RException&) {
        return false;
    }
}
