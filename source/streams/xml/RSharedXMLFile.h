#pragma once

#include <functional>

#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"

// An XML file that several hosts can read and change at the same time, such as the user's preferences. No
// change gets lost, and a crash or a full disk never destroys the contents of the file.
//
//     file.Change([](RXMLItem& root) { root.SetAttribute("EditorMode", "Knobs"); });
class RSharedXMLFile {
public:
    // The kind of contents decides what happens if the file is damaged.
    enum class Contents {
        Preferences,  // start again empty; a copy of the damaged file is kept: "colours.damaged.xml"
        UserWork,     // stays as it is until somebody repairs it: Read and Change throw
    };

    RSharedXMLFile(const RString& filePath, const RString& rootName,
                   Contents fileContents = Contents::Preferences)
        : path(filePath), name(rootName), contents(fileContents) {}

    const RString& GetPath() const noexcept { return path; }

    // Returns an empty item if the file doesn't exist. For preferences, also if it can't be read.
    RXMLItem Read() const;

    // Calls `change` with the current contents and saves the result. Others who want to change the file wait
    // meanwhile. If the file can't be changed, this throws, and the file stays as it was.
    void Change(const std::function<void(RXMLItem& root)>& change) const;

private:
    RXMLItem ReadForChange() const;

    RString path;
    RString name;
    Contents contents;
};
