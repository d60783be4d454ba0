/*
 * Makes UlmarAction<float> another name for Delegate<void(float)>, not a type of its own.
 */
#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::Events {

template <class... T> using UlmarAction = Delegate<void(T...)>;

} // namespace UlmarEngine::Events
