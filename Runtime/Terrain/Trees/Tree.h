#pragma once
#include "Runtime/Objects/Component.h"

/// For a tree that is a game object of its own: gives its mesh renderer the wind that blows there, in its own space,
/// as "_Wind". Any other per-renderer properties are cleared.
class Tree : public Component {
    ENGINE_CLASS(Tree, Component, 193)
public:
    unsigned GetWantedMessagesMask() const override { return kWantsOnWillRenderObject; }
    void OnWillRenderObject();
};
