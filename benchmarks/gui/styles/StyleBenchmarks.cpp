#include "Compare.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/styles/RTexturedStyle.h"

namespace {

// Loading the style, for which users wait when the editor opens. Compared with only reading its pictures.
void LoadStyle(benchmark::State& run) {
    RTexturedStyle style;
    style.LoadBuiltInResources();
    RMemoryStream file;
    style.SaveResources(file);
    Compare(
        run, "reading the pictures",
        [&] {
            file.Seek(0);
            style.LoadResources(file);
            style.LoadDefinition();
        },
        [&] {
            file.Seek(0);
            RResourceTable package;
            package.Load(file);
            for (const auto& item : package.GetTable().GetRequiredSubItem("resources")->GetSubItems())
                if (item->GetAttribute("id").FindNoCase("font") != 0)
                    RBitmap().LoadTGA(package.FindResource(item->GetAttribute("id")).GetStream());
        });
}
BENCHMARK(LoadStyle)->Unit(benchmark::kMillisecond);

}  // namespace
