#pragma once
#include "Samples/Harbour/Boat.h"
#include "Samples/Harbour/Timetable.h"

/// Sends boats out by the timetable and counts them in. When all are home, it is evening.
class HarbourMaster : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<HarbourMaster>& type);

    UlmarEngine::Ref<Timetable> timetable;
    UlmarEngine::Ref<Boat> boat; ///< the model of all others; it never leaves

private:
    void Start();
    UlmarEngine::Coroutine SendBoats();
    void OnArrived(UlmarEngine::String name);

    int32_t m_Home = 0;
};
