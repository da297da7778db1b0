#include "gui/controls/edits/RKeySymbols.h"

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

#include "gui/raster/RAlphaMask.h"

namespace {

constexpr std::array<std::string_view, 12> enter = {"       .o           ####",  //
                                                    "      o##           ####",  //
                                                    "    .o###           ####",  //
                                                    "   o#####           ####",  //
                                                    " .o#####################",  //
                                                    "o#######################",  //
                                                    "o#######################",  //
                                                    " .o#####################",  //
                                                    "   o#####               ",  //
                                                    "    .o###               ",  //
                                                    "      o##               ",  //
                                                    "       .o               "};
constexpr std::array<std::string_view, 5> backspace = {"   .#               ",  //
                                                       " .###               ",  //
                                                       "o###################",  //
                                                       " .###               ",  //
                                                       "   .#               "};
constexpr std::array<std::string_view, 14> keyboard = {" ###################### ",  //
                                                       "########################",  //
                                                       "##                    ##",  //
                                                       "##                    ##",  //
                                                       "##  ##  ##  ##  ####  ##",  //
                                                       "##  ##  ##  ##  ####  ##",  //
                                                       "##                    ##",  //
                                                       "##                    ##",  //
                                                       "##  ##  ########  ##  ##",  //
                                                       "##  ##  ########  ##  ##",  //
                                                       "##                    ##",  //
                                                       "##                    ##",  //
                                                       "########################",  //
                                                       " ###################### "};

uint8_t GetCoverage(char pixel) {
    return pixel == '#' ? 255 : pixel == 'o' ? 140 : pixel == '.' ? 50 : 0;
}

std::shared_ptr<const RAlphaMask> Draw(std::span<const std::string_view> rows) {
    auto mask = std::make_shared<RAlphaMask>(
        RSize{static_cast<int32_t>(rows.front().size()), static_cast<int32_t>(rows.size())});
    for (size_t y = 0; y < rows.size(); ++y)
        std::transform(rows[y].begin(), rows[y].end(), mask->At(0, static_cast<int32_t>(y)), GetCoverage);
    return mask;
}

}  // namespace

std::shared_ptr<const RAlphaMask> RGetKeySymbol(RKeySymbol symbol) {
    switch (symbol) {
        case RKeySymbol::Enter:
            return Draw(enter);
        case RKeySymbol::Backspace:
            return Draw(backspace);
        default:
            return Draw(keyboard);
    }
}
