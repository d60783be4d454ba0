#pragma once
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/ScriptableObject.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Object/UlmarException.h"
#include <memory>

class ObjectModel;

/// The object model with scripts, for one test:
///     ScriptWorld world;
///     Ref<Lamp> lamp = world.Add<Lamp>();
///     world.RunFrame();
/// More areas can be named: ScriptWorld world({RegisterPhysics, BindPhysics}). No engine class is visible here, so that
/// a test reads as a script does, after `using namespace UlmarEngine`.
class ScriptWorld {
public:
    explicit ScriptWorld(std::vector<void (*)()> moreAreas = {});
    ~ScriptWorld();

    /// A script component on a game object of its own.
    template <class T> Script::Ref<T> Add(const char* gameObjectName = "Test") {
        return Script::New<UlmarEngine::GameObject>(gameObjectName)->template AddComponent<T>();
    }
    /// What a frame does with scripts, in the player's order, with one fixed step. The test updates any TimeManager.
    void RunFrame(double seconds = 0.02);
    double time = 0;
    int frame = 0;

private:
    std::unique_ptr<ObjectModel> m_Model;
};
