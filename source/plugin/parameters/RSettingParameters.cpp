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
    return std::isnan(plain) ? 0 : At(index).prototype.ToNormalized(plain);
}

void RSettingParameters::SetParameter(int32_t index, double value) {
    const Setting& setting = At(index);
    {
        const RSynchronizerLock guard(lock);
        if (std::isnan(setting.read())) return;
        setting.write(setting.prototype.FromNormalized(value));
        if (!setting.update) return;
        setting.update();
    }
    CallOnSet();
}

double RSettingParameters::GetCurrent(int32_t index) const {
    const RAtomicValue<double>* const modulated = At(index).modulated;
    return modulated && !std::isnan(*modulated) ? Normalize(index, *modulated) : GetParameter(index);
}

void RSettingParameters::SetCurrent(int32_t index, double value) {
    const Setting& setting = At(index);
    setting.modulated ? Move(setting, setting.prototype.FromNormalized(value)) : SetParameter(index, value);
}

void RSettingParameters::ResetCurrent(int32_t index) {
    if (At(index).modulated) Move(At(index), std::numeric_limits<double>::quiet_NaN());
}

void RSettingParameters::Move(const Setting& setting, double plain) {
    *setting.modulated = plain;
    if (!setting.update) return;
    setting.update();
    CallOnSet();
}

RString RSettingParameters::GetParameterValueName(int32_t index) const {
    const double plain = At(index).read();
    return std::isnan(plain) ? RString() : At(index).prototype.ToText(plain);
}

RString RSettingParameters::GetParameterValueNameFrom01(int32_t index, double value) const {
    return At(index).prototype.ToText(At(index).prototype.FromNormalized(value));
}

bool RSettingParameters::ReadValueText(int32_t index, const RString& text, double& value) const {
    // Keeps the exact value if the text is unchanged: step shapes can share a name, and texts are rounded.
    if (text.EqualsNoCase(GetParameterValueName(index))) {
        value = GetParameter(index);
        return true;
    }
    double plain = 0;
    if (!At(index).prototype.FromText(text, plain)) return false;
    value = At(index).prototype.ToNormalized(plain);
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
