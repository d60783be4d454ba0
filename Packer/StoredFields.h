#pragma once
#include "Packer/FieldValue.h"

/// A stored field by the name that its class's Transfer gives it. Dots lead into structures: "m_Limits.min".
struct StoredField {
    std::string path;
    FieldValue value;
};
using StoredFields = std::vector<StoredField>;

/// Fills stored fields of any engine object, as if a file had stated them; the object is not woken again.
///     SetFields(light, {{"m_Type", 0}, {"m_Color", Color(1, 0.9f, 0.7f)}, {"m_Shadows.m_Type", 2}});
/// An unknown name, or a value of the wrong shape, is reported with what would fit, and that field stays as it was.
void SetFields(PackedObject object, const StoredFields& fields);
