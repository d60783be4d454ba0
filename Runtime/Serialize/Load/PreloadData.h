#pragma once
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/PPtr.h"

/// The assets that a level needs and that lie in other files than its own. It is the first object of the level's shared
/// assets.
class PreloadData : public NamedObject {
    ENGINE_CLASS(PreloadData, NamedObject, 150)
public:
    std::vector<PPtr<Object>> m_Assets;
};
