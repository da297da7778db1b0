#pragma once

#include <map>
#include <string>

#include "streams/xml/RXMLItem.h"

// While one lives, its thread reads each of the user's preferences once. An editor that opens asks for them
// dozens of times, and a folder in the network takes its time for each answer.
//
//     const RReadOnce preferences;
//     OpenTheEditor();
class RReadOnce {
public:
    RReadOnce() noexcept;
    ~RReadOnce();
    RReadOnce(const RReadOnce&) = delete;
    RReadOnce& operator=(const RReadOnce&) = delete;

    // What `read` gives for the path, or gave before.
    template <class Read>
    static RXMLItem GetFile(const RString& path, const Read& read) {
        RReadOnce* const present = GetPresent();
        return present ? Get(present->files, path, read) : read();
    }
    // The same for a folder: whether it is there.
    template <class Look>
    static bool HasFolder(const RString& path, const Look& look) {
        RReadOnce* const present = GetPresent();
        return present ? Get(present->folders, path, look) : look();
    }
    static void Forget();  // something has been changed

private:
    template <class Value, class Find>
    static Value Get(std::map<std::u16string, Value>& known, const RString& path, const Find& find) {
        const std::u16string key = path.ToWide();
        const auto found = known.find(key);
        return found != known.end() ? found->second : known.emplace(key, find()).first->second;
    }

    static RReadOnce* GetPresent() noexcept;  // null: none lives

    const bool isOuter;
    std::map<std::u16string, RXMLItem> files;
    std::map<std::u16string, bool> folders;
};
