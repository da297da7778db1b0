#pragma once

#include <map>
#include <string>

#include "streams/xml/RXMLItem.h"

// While an object of this class exists, its thread reads each file of preferences only once. An editor that
// opens asks for preferences dozens of times, and a network folder may take long for each answer.
//
//     const RPreferencesCache preferences;
//     OpenTheEditor();
class RPreferencesCache {
public:
    RPreferencesCache() noexcept;
    ~RPreferencesCache();
    RPreferencesCache(const RPreferencesCache&) = delete;
    RPreferencesCache& operator=(const RPreferencesCache&) = delete;

    // Returns the result of `read` for this path, or the one of an earlier call.
    template <class Read>
    static RXMLItem GetFile(const RString& path, const Read& read) {
        RPreferencesCache* const present = GetPresent();
        return present ? Get(present->files, path, read) : read();
    }
    // The same for the existence of a folder.
    template <class Look>
    static bool HasFolder(const RString& path, const Look& look) {
        RPreferencesCache* const present = GetPresent();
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

    static RPreferencesCache* GetPresent() noexcept;  // null if this thread has none

    const bool isOuter;
    std::map<std::u16string, RXMLItem> files;
    std::map<std::u16string, bool> folders;
};
