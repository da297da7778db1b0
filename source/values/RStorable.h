#pragma once

#include "foundation/RObject.h"
#include "foundation/RTaggedValue.h"
#include "foundation/texts/RString.h"

class RXMLItem;

// Base class of values that are stored as one XML attribute. The attribute has the value's name.
class RStorable : public RObject {
public:
    RStorable() = default;
    RStorable(const RStorable&) = delete;
    RStorable& operator=(const RStorable&) = delete;

    const RString& GetName() const noexcept { return name; }
    void SetName(const RString& newName) { name = newName; }

    virtual RString GetValueText() const { return {}; }
    virtual void SetValueText(const RString&) {}
    virtual bool SetDefault() { return false; }  // returns true if the value has changed

    virtual void Save(RXMLItem& item) const;
    virtual void Load(const RXMLItem& item);  // sets the default if there is no attribute

    RTaggedValue attachment;  // for any use by the owner

private:
    RString name;
};
