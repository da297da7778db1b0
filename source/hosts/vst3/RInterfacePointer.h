#pragma once

#include <utility>

#include "hosts/vst3/Vst3Protocol.h"

namespace Vst3 {

// A smart pointer that holds a reference to a VST 3 object.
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

    // Returns this interface of an object, or null if there is no object or it doesn't have the interface.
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
