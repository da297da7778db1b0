#pragma once

#include <memory>

class RControl;

// Points to a control that may be deleted at any time, and is null from then on.
//
//     const RControlPointer self(this);
//     onClick.Fire({{this}, point});
//     if (!self) return;
template <class T = RControl>
class RControlPointer {
public:
    RControlPointer() = default;
    RControlPointer(T* control) : anchor(control ? control->GetAnchor() : nullptr) {}

    T* Get() const noexcept { return anchor ? static_cast<T*>(*anchor) : nullptr; }
    explicit operator bool() const noexcept { return Get(); }
    T* operator->() const noexcept { return Get(); }
    T& operator*() const noexcept { return *Get(); }

private:
    std::shared_ptr<RControl*> anchor;  // the control's; null when that has gone
};
