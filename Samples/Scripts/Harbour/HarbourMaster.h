#pragma once
#include "Samples/Scripts/Harbour/Boat.h"
#include "Samples/Scripts/Harbour/Timetable.h"

/// Sends boats out from its place by the timetable, and counts them in. When all are home, the level is over.
class HarbourMaster : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<HarbourMaster>& type);

    UlmarEngine::Ref<Timetable> timetable;
    UlmarEngine::List<UlmarEngine::Ref<Boat>> boats; ///< prefabs, which take turns
    UlmarEngine::List<UlmarEngine::Ref<UlmarEngine::Transform>> course;
    UlmarEngine::String nextLevel;

private:
    void Start();
    UlmarEngine::Coroutine SendBoats();
    void OnArrived();

    int32_t m_Home = 0;
};
