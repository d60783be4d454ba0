#pragma once
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/PPtr.h"

/// Lists the assets that a level needs from other files. It is the first object in the file of the level's shared
/// assets.
class PreloadData : public NamedObject {
    ENGINE_CLASS(PreloadData, NamedObject, 150)
public:
    std::vector<PPtr<Object>> m_Assets;
};
