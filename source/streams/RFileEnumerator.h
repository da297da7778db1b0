#pragma once

#include <vector>

#include "streams/RFile.h"

// Iterates over the entries of one folder, without names like ".x" and "..x". An empty path lists the drives.
//     RFile::Enumerator entries(folder, true, true);
//     for (RFile::Enumerator::Item item; entries.Next(item);) ...
class RFile::Enumerator {
public:
    struct Item {
        RString name;
        bool isFolder = false;
        bool isLink = false;  // to a file or folder elsewhere
    };

    // Throws if the folder doesn't exist.
    Enumerator(const RString& path, bool includeFolders, bool includeFiles,
               const RFileFilterList* filters = nullptr);
    bool Next(Item& item);

private:
    std::vector<Item> items;
    size_t next = 0;
};
