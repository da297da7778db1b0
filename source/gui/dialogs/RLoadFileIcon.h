#pragma once

#include <memory>

#include "foundation/texts/RString.h"

class RBitmap;

// Returns the icon of a file or folder, `size` pixels high, or null if there is none. A folder has the PNG
// file ".directoryicon" in it, or in the nearest folder around it that has one; all others have the icon of
// the shell. This may take long, so call it on another thread (RDiskTask).
std::shared_ptr<const RBitmap> RLoadFileIcon(const RString& path, int32_t size);
