#include "gui/controls/edits/RKeySymbols.h"

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

#include "gui/controls/RStyle.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/raster/RBitmap.h"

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

RAlphaMask Draw(std::span<const std::string_view> rows) {
    RAlphaMask mask(RSize{static_cast<int32_t>(rows.front().size()), static_cast<int32_t>(rows.size())});
    for (size_t y = 0; y < rows.size(); ++y)
        std::transform(rows[y].begin(), rows[y].end(), mask.At(0, static_cast<int32_t>(y)), GetCoverage);
    return mask;
}

RAlphaMask Scale(const RAlphaMask& mask, RSize size) {
    RBitmap picture = mask.ToBitmap({255, 255, 255, 255});
    picture.Resample(size);
    RAlphaMask scaled(size);
    std::transform(picture.At(0, 0), picture.At(0, 0) + size_t(size.width) * size_t(size.height),
                   scaled.At(0, 0), [](RColor pixel) { return pixel.alpha; });
    return scaled;
}

std::span<const std::string_view> GetRows(RKeySymbol symbol) {
    switch (symbol) {
        case RKeySymbol::Enter:
            return enter;
        case RKeySymbol::Backspace:
            return backspace;
        default:
            return keyboard;
    }
}

}  // namespace

std::shared_ptr<const RAlphaMask> RGetKeySymbol(RKeySymbol symbol, const RStyle& style) {
    RAlphaMask mask = Draw(GetRows(symbol));
    const RSize size = {style.ScaleX(mask.Width()), style.ScaleY(mask.Height())};
    return std::make_shared<RAlphaMask>(size == mask.Size() ? std::move(mask) : Scale(mask, size));
}
