#pragma once
#include "Packer/FieldValue.h"

/// Gives a mesh a blend shape, which scripts can't: at weight 100 each vertex has moved by its offset.
void AddBlendShape(PackedObject mesh, const char* name, const std::vector<UlmarEngine::Vector3>& offsets);
