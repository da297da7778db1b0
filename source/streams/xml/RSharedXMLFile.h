#pragma once

#include <functional>

#include "foundation/RString.h"
#include "streams/xml/RXMLItem.h"

// An XML file that several hosts read and change at the same time, such as the user's preferences. No change
// is lost, and neither a crash nor a full disk costs what the file held.
//
//     file.Change([](RXMLItem& root) { root.SetAttribute("EditorMode", "Knobs"); });
class RSharedXMLFile {
public:
    RSharedXMLFile(const RString& filePath, const RString& rootName) : path(filePath), name(rootName) {}

    // Without contents when there is no such file, or none that can be read.
    RXMLItem Read() const;

    // Saves what `change` makes of the present contents; meanwhile all others who want to change it wait.
    // Throws when that can't be done, and the file stays as it was. One that is damaged begins anew, and a
    // copy of it is kept beside it: "presets.damaged.xml".
    void Change(const std::function<void(RXMLItem& root)>& change) const;

private:
    RXMLItem ReadForChange() const;

    RString path;
    RString name;
};
