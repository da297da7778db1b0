#pragma once

#include <map>
#include <string>

#include "streams/xml/RXMLItem.h"

// While an object of this class exists, its thread reads each file of preferences only once. An editor that
// opens asks for preferences dozens of times, and a network folder may take long for each answer.
//
//     const RReadOnce preferences;
//     OpenTheEditor();
class RReadOnce {
public:
    RReadOnce() noexcept;
    ~RReadOnce();
    RReadOnce(const RReadOnce&) = delete;
    RReadOnce& operator=(const RReadOnce&) = delete;

    // Returns the result of `read` for this path, or the one of an earlier call.
    template <class Read>
    static RXMLItem GetFile(const RString& path, const Read& read) {
        RReadOnce* const present = GetPresent();
        return present ? Get(present->files, path, read) : read();
    }
    // The same for the existence of a folder.
    template <class Look>
    static bool HasFolder(const RString& path, const Look& look) {
        RReadOnce* const present = GetPresent();
        return present ? Get(present->folders, path, look) : look();
    }
    static void Forget();  // call this after a change

private:
    template <class Value, class Find>
    static Value Get(std::map<std::u16string, Value>& known, const RString& path, const Find& find) {
        const std::u16string key = path.ToWide();
        const auto found = known.find(key);
        return found != known.end() ? found->second : known.emplace(key, find()).first->second;
    }

    static RReadOnce* GetPresent() noexcept;  // null if this thread has none

    const bool isOuter;
    std::map<std::u16string, RXMLItem> files;
    std::map<std::u16string, bool> folders;
};
