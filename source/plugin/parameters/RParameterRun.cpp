#include "plugin/parameters/RParameterRun.h"

#include <algorithm>
#include <cmath>

#include "foundation/threads/RSynchronizerLock.h"

RParameterRun::RParameterRun(Table settingsTable, RSynchronizer& soundLock, const RString& idPrefix,
                             std::function<void(double amount)> randomizeObject)
    : RAutomationAdapter(static_cast<int32_t>(settingsTable.size())),
      settings(std::move(settingsTable)),
      moves(settings.size()),
      lock(soundLock),
      randomize(std::move(randomizeObject)) {
    prefix = idPrefix;
}

int32_t RParameterRun::FindField(const void* field) const noexcept {
    const auto found = std::find_if(settings.begin(), settings.end(),
                                    [field](const Setting& setting) { return setting.field == field; });
    return field && found != settings.end() ? static_cast<int32_t>(found - settings.begin()) : -1;
}

double RParameterRun::ReadSet(int32_t index) const {
    const Move& move = moves[static_cast<size_t>(index)];
    const double plain = At(index).read();
    return plain == move.to ? move.from.Get() : plain;
}

double RParameterRun::Normalize(int32_t index, double plain) const {
    return std::isnan(plain) ? 0 : At(index).form.ToNormalized(plain);
}

void RParameterRun::Write(int32_t index, double plain, bool isForNow) {
    const Setting& setting = At(index);
    {
        const RSynchronizerLock guard(lock);
        const double set = ReadSet(index);
        if (std::isnan(set)) return;
        setting.write(plain);
        moves[static_cast<size_t>(index)] = isForNow ? Move{set, setting.read()} : Move{};
        if (!setting.update) return;
        setting.update();
    }
    NoteSet();
}

RString RParameterRun::GetParameterValueName(int32_t index) const {
    const double plain = ReadSet(index);
    return std::isnan(plain) ? RString() : At(index).form.ToText(plain);
}

RString RParameterRun::GetParameterValueNameFrom01(int32_t index, double value) const {
    return At(index).form.ToText(At(index).form.FromNormalized(value));
}

bool RParameterRun::ReadValueText(int32_t index, const RString& text, double& value) const {
    // What shows already stays: several step shapes have the same name, and texts are rounded.
    if (text.EqualsNoCase(GetParameterValueName(index))) {
        value = GetParameter(index);
        return true;
    }
    double plain = 0;
    if (!At(index).form.FromText(text, plain)) return false;
    value = At(index).form.ToNormalized(plain);
    return true;
}

void RParameterRun::Randomize(double amount) {
    if (!randomize) return;
    {
        const RSynchronizerLock guard(lock);
        randomize(amount);
    }
    NoteSet();
}
