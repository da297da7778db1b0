#pragma once

#include "gui/raster/Scenes.h"

// The plug-in's editor while a song plays, in each of its modes. The README shows the first scene.
std::span<const Scene> GetEditorScenes();
