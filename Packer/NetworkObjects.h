#pragma once
#include <span>

class Object;
class Transform;

// Peers know a networked object by numbers, which have to be the same in each copy of a game.

/// Lets players launch the prefabs that have a network view.
void ListNetworkPrefabs(const Transform& prefabs);

/// Gives an ID to each network view of a level that its author has given none.
void NumberNetworkViews(std::span<Object* const> levelObjects);
