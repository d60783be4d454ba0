#pragma once
#include "Runtime/Objects/Object.h"
#include "Runtime/Objects/SharedNameString.h"

/// Base of assets that have a name of their own.
class NamedObject : public Object {
    ENGINE_CLASS(NamedObject, Object, 130)
public:
    const char* GetName() const override { return m_Name.c_str(); }
    void SetName(const char* name) override { m_Name.AssignText(name); }

private:
    SharedNameString m_Name;
};
