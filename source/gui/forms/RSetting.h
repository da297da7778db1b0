#pragma once

#include <functional>

#include "foundation/texts/RString.h"
#include "plugin/effects/RParameterValue.h"
#include "values/RLiveValue.h"

// What a row shows and changes, as a number: that of a switch is 0 or 1, that of a choice its index. It is
// asked at each refresh, so the answer must not take long. The setter may throw: the user reads why.
//
//     RSetting(modulator.hasHighSpeed)                                          // an RLiveValue
//     {&RConfiguration::GetSurround, &RConfiguration::SetSurround}
//     {[this] { return int(plugin.GetMix().crossover); }, [this](double kind) { SetCrossover(kind); }}
struct RSetting {
    RSetting() = default;
    RSetting(std::function<double()> getter, std::function<void(double)> setter,
             std::function<double()> presentGetter = {})
        : get(std::move(getter)), set(std::move(setter)), getPresent(std::move(presentGetter)) {}
    template <class T>
    RSetting(RLiveValue<T>& value)
        : get([&value] { return static_cast<double>(value.Get()); }),
          set([&value](double number) { value = static_cast<T>(number); }),
          isField(true) {}
    RSetting(RParameterValue& value)  // that hosts don't know; for others there is RParameterRows
        : get([&value] { return value.Get(); }),
          set([&value](double number) { value.Set(number); }),
          isField(true) {}

    std::function<double()> get;
    std::function<void(double)> set;
    // What counts at the moment, when a modulator may move it: the row shows that, and changes what is set.
    std::function<double()> getPresent;
    bool isField = false;  // changed in place: the row says so (RWindow::NoteEdit)

    double GetShown() const { return getPresent ? getPresent() : get(); }
};

// The same for a text.
struct RTextSetting {
    std::function<RString()> get;
    std::function<void(const RString&)> set;
};
