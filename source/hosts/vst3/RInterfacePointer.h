#pragma once

#include <utility>

#include "hosts/vst3/Vst3Protocol.h"

namespace Vst3 {

// Holds a reference to an object of the other side.
template <class Interface>
class RInterfacePointer {
public:
    RInterfacePointer() = default;
    explicit RInterfacePointer(Interface* object) : held(object) {
        if (held) held->addRef();
    }
    RInterfacePointer(const RInterfacePointer& other) : RInterfacePointer(other.held) {}
    RInterfacePointer& operator=(RInterfacePointer other) noexcept {
        std::swap(held, other.held);
        return *this;
    }
    ~RInterfacePointer() {
        if (held) held->release();
    }

    // Null when there is no object, or when it has no such interface.
    static RInterfacePointer Query(FUnknown* object) {
        RInterfacePointer found;
        void* answer = nullptr;
        if (object && object->queryInterface(&Interface::id, &answer) == kResultOk)
            found.held = static_cast<Interface*>(answer);
        return found;
    }

    explicit operator bool() const noexcept { return held; }
    Interface* operator->() const noexcept { return held; }
    Interface* Get() const noexcept { return held; }

private:
    Interface* held = nullptr;
};

}  // namespace Vst3
