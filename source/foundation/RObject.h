#pragma once

// Base class of all objects that are deleted through a pointer to a base class.
class RObject {
public:
    virtual ~RObject() = default;

protected:
    RObject() = default;
    RObject(const RObject&) = default;
    RObject& operator=(const RObject&) = default;
};
