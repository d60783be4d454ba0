#pragma once
#include "ScriptCore/Coroutine.h"
#include "ScriptCore/Delegate.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/Native.h"
#include "ScriptCore/Type.h"

/// The engine as scripts see it. What script code is written with belongs to it, so that a script needs no more than
///     using namespace UlmarEngine;
namespace UlmarEngine {
using namespace Script;
using Script::List; // the engine has a List of its own
using YieldInstruction = Yield;
} // namespace UlmarEngine
