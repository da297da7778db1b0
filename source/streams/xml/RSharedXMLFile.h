#pragma once

#include <functional>

#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"

// An XML file that several hosts read and change at the same time, such as the user's preferences. No change
// is lost, and neither a crash nor a full disk costs what the file held.
//
//     file.Change([](RXMLItem& root) { root.SetAttribute("EditorMode", "Knobs"); });
class RSharedXMLFile {
public:
    // What it holds decides what becomes of a damaged file.
    enum class Contents {
        Preferences,  // begin anew, and a copy of the damaged file is kept beside it: "colours.damaged.xml"
        UserWork,     // stays until somebody repairs it: reading and changing it throw
    };

    RSharedXMLFile(const RString& filePath, const RString& rootName,
                   Contents fileContents = Contents::Preferences)
        : path(filePath), name(rootName), contents(fileContents) {}

    const RString& GetPath() const noexcept { return path; }

    // Without contents when there is no such file; for preferences also when it can't be read.
    RXMLItem Read() const;

    // Saves what `change` makes of the present contents; meanwhile all others who want to change it wait.
    // Throws when that can't be done, and the file stays as it was.
    void Change(const std::function<void(RXMLItem& root)>& change) const;

private:
    RXMLItem ReadForChange() const;

    RString path;
    RString name;
    Contents contents;
};
