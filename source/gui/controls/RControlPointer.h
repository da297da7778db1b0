#pragma once

#include <memory>

class RControl;

// A weak pointer to a control. It becomes null when the control is deleted.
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
    std::shared_ptr<RControl*> anchor;  // shared with the control, which sets *anchor to null when deleted
};
