#pragma once

#include <memory>

#include "foundation/texts/RString.h"

class RBitmap;

// The picture that stands for a file or folder, so many pixels high. For a folder that is the PNG file
// ".directoryicon" in it, or in the nearest folder around it that has one; otherwise it is the shell's. Null
// when there is none. It may take long, so a thread of its own calls it (RDiskTask).
std::shared_ptr<const RBitmap> RLoadFileIcon(const RString& path, int32_t size);
