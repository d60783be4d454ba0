#pragma once
#include "ScriptApi/Object/GameObject.h"
#include "Tests/Support/PackedGame.h"
#include <gmock/gmock.h>

namespace Api = UlmarEngine;
using Place3D = Script::Ref<Api::Transform>;

inline Place3D Find(const char* name) { return Api::GameObject::Find(name)->transform(); }
