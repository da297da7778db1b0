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
        RPreferencesCache* const cache = GetCurrent();
        return cache ? Get(cache->files, path, read) : read();
    }
    // The same for the existence of a folder.
    template <class Check>
    static bool HasFolder(const RString& path, const Check& check) {
        RPreferencesCache* const cache = GetCurrent();
        return cache ? Get(cache->folders, path, check) : check();
    }
    static void Forget();  // call this after a change

private:
    template <class Value, class Find>
    static Value Get(std::map<std::u16string, Value>& cached, const RString& path, const Find& find) {
        const std::u16string key = path.ToWide();
        const auto found = cached.find(key);
        return found != cached.end() ? found->second : cached.emplace(key, find()).first->second;
    }

    static RPreferencesCache* GetCurrent() noexcept;  // null if this thread has none

    const bool isOutermost;
    std::map<std::u16string, RXMLItem> files;
    std::map<std::u16string, bool> folders;
};
