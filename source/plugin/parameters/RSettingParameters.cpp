#include "plugin/parameters/RSettingParameters.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/threads/RSynchronizerLock.h"

RSettingParameters::RSettingParameters(Table settingsTable, RSynchronizer& soundLock, const RString& idPrefix,
                                       std::function<void()> randomizeObject)
    : RAutomationAdapter(static_cast<int32_t>(settingsTable.size())),
      settings(std::move(settingsTable)),
      lock(soundLock),
      randomize(std::move(randomizeObject)) {
    prefix = idPrefix;
}

int32_t RSettingParameters::FindField(const void* field) const noexcept {
    const auto found = std::find_if(settings.begin(), settings.end(),
                                    [field](const Setting& setting) { return setting.field == field; });
    return field && found != settings.end() ? static_cast<int32_t>(found - settings.begin()) : -1;
}

double RSettingParameters::Normalize(int32_t index, double plain) const {
    return std::isnan(plain) ? 0 : At(index).form.ToNormalized(plain);
}

void RSettingParameters::SetParameter(int32_t index, double value) {
    const Setting& setting = At(index);
    {
        const RSynchronizerLock guard(lock);
        if (std::isnan(setting.read())) return;
        setting.write(setting.form.FromNormalized(value));
        if (!setting.update) return;
        setting.update();
    }
    CallOnSet();
}

double RSettingParameters::GetCurrent(int32_t index) const {
    const RAtomicValue<double>* const moved = At(index).moved;
    return moved && !std::isnan(*moved) ? Normalize(index, *moved) : GetParameter(index);
}

void RSettingParameters::SetCurrent(int32_t index, double value) {
    const Setting& setting = At(index);
    setting.moved ? Move(setting, setting.form.FromNormalized(value)) : SetParameter(index, value);
}

void RSettingParameters::ResetCurrent(int32_t index) {
    if (At(index).moved) Move(At(index), std::numeric_limits<double>::quiet_NaN());
}

void RSettingParameters::Move(const Setting& setting, double plain) {
    *setting.moved = plain;
    if (!setting.update) return;
    setting.update();
    CallOnSet();
}

RString RSettingParameters::GetParameterValueName(int32_t index) const {
    const double plain = At(index).read();
    return std::isnan(plain) ? RString() : At(index).form.ToText(plain);
}

RString RSettingParameters::GetParameterValueNameFrom01(int32_t index, double value) const {
    return At(index).form.ToText(At(index).form.FromNormalized(value));
}

bool RSettingParameters::ReadValueText(int32_t index, const RString& text, double& value) const {
    // Keeps the exact value if the text is unchanged: step shapes can share a name, and texts are rounded.
    if (text.EqualsNoCase(GetParameterValueName(index))) {
        value = GetParameter(index);
        return true;
    }
    double plain = 0;
    if (!At(index).form.FromText(text, plain)) return false;
    value = At(index).form.ToNormalized(plain);
    return true;
}

void RSettingParameters::Randomize(double amount) {
    if (!randomize || amount < 1) return;
    {
        const RSynchronizerLock guard(lock);
        randomize();
    }
    CallOnSet();
}
