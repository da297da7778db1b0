#include "plugin/parameters/RParameterRun.h"

#include <algorithm>
#include <cmath>

#include "foundation/threads/RSynchronizerLock.h"

RParameterRun::RParameterRun(Table settingsTable, RSynchronizer& soundLock, const RString& idPrefix,
                             std::function<void(double amount)> randomizeObject)
    : RAutomationAdapter(static_cast<int32_t>(settingsTable.size())),
      settings(std::move(settingsTable)),
      lock(soundLock),
      randomize(std::move(randomizeObject)) {
    prefix = idPrefix;
}

int32_t RParameterRun::FindField(const void* field) const noexcept {
    const auto found = std::find_if(settings.begin(), settings.end(),
                                    [field](const Setting& setting) { return setting.field == field; });
    return field && found != settings.end() ? static_cast<int32_t>(found - settings.begin()) : -1;
}

void RParameterRun::SetParameter(int32_t index, double value) {
    const Setting& setting = At(index);
    {
        const RSynchronizerLock guard(lock);
        if (std::isnan(setting.read())) return;
        setting.write(setting.form.FromNormalized(value));
        if (!setting.update) return;
        setting.update();
    }
    NoteSet();
}

double RParameterRun::GetParameter(int32_t index) const {
    const double plain = At(index).read();
    return std::isnan(plain) ? 0 : At(index).form.ToNormalized(plain);
}

RString RParameterRun::GetParameterValueName(int32_t index) const {
    const double plain = At(index).read();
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
