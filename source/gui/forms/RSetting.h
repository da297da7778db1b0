#pragma once

#include <functional>

#include "foundation/texts/RString.h"
#include "plugin/effects/RParameterValue.h"
#include "values/RAtomicValue.h"

// Reads and writes the number that a row shows: 0 or 1 for a switch, the index for a choice. The getter is
// called at each refresh, so it has to be fast. If the setter throws, the user sees the message.
//
//     RSetting(modulator.hasHighSpeed)                                          // an RAtomicValue
//     {&RConfiguration::GetSurround, &RConfiguration::SetSurround}
//     {[this] { return int(plugin.GetMix().crossover); }, [this](double kind) { SetCrossover(kind); }}
struct RSetting {
    RSetting() = default;
    RSetting(std::function<double()> getter, std::function<void(double)> setter,
             std::function<double()> modulatedGetter = {})
        : get(std::move(getter)), set(std::move(setter)), getModulated(std::move(modulatedGetter)) {}
    template <class T>
    RSetting(RAtomicValue<T>& value)
        : get([&value] { return static_cast<double>(value.Get()); }),
          set([&value](double number) { value = static_cast<T>(number); }),
          isField(true) {}
    RSetting(RParameterValue& value)  // not for host parameters: those need RParameterRows
        : get([&value] { return value.Get(); }),
          set([&value](double number) { value.Set(number); }),
          isField(true) {}

    std::function<double()> get;
    std::function<void(double)> set;
    // The current value, if a modulator can move it away from the set value. The row shows the current value
    // and edits the set one.
    std::function<double()> getModulated;
    bool isField = false;  // the setter only writes a field, so the row calls RWindow::MarkEdited

    double GetShown() const { return getModulated ? getModulated() : get(); }
};

// The same for text.
struct RTextSetting {
    std::function<RString()> get;
    std::function<void(const RString&)> set;
};
