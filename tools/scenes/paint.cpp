// The program behind tools/paint.
#include <algorithm>
#include <cstdio>
#include <string_view>
#include <vector>

#include "EditorScenes.h"
#include "foundation/RException.h"
#include "gui/raster/Scenes.h"
#include "gui/styles/ControlSheet.h"
#include "streams/RFile.h"

namespace {

void Save(const Scene& scene, const RString& folder) {
    const RString path = folder + "/" + RString::FromCText(scene.name) + ".png";
    const RBitmap picture = scene.paint();
    RFile::Save(path, [&](RStream& file) { picture.SavePNG(file); });
    std::puts(path.ConvertToUTF8().c_str());
}

std::vector<Scene> GetAllScenes() {
    std::vector<Scene> all(GetScenes().begin(), GetScenes().end());
    all.insert(all.end(), GetStyleScenes().begin(), GetStyleScenes().end());
    all.insert(all.end(), GetEditorScenes().begin(), GetEditorScenes().end());
    return all;
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount < 2) {
        std::puts("paint folder [scene...]\n\nPaints these scenes, or all, into the folder:");
        for (const Scene& scene : GetAllScenes())
            std::printf("    %s\n", scene.name);
        return 2;
    }
    const auto isWanted = [&](std::string_view name) {
        return argumentCount == 2 ||
               std::find(arguments + 2, arguments + argumentCount, name) != arguments + argumentCount;
    };
    try {
        for (const Scene& scene : GetAllScenes())
            if (isWanted(scene.name)) Save(scene, RString::FromUTF8(arguments[1]));
    } catch (const RException& exception) {
        std::fprintf(stderr, "paint: %s\n", exception.GetMessageText().ConvertToUTF8().c_str());
        return 1;
    }
}
