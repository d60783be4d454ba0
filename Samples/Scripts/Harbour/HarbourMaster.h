#pragma once
#include "Samples/Scripts/Harbour/Boat.h"
#include "Samples/Scripts/Harbour/Timetable.h"

/// Sends boats out by the timetable and counts them in. When all are home, night falls.
class HarbourMaster : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<HarbourMaster>& type);

    UlmarEngine::Ref<Timetable> timetable;
    UlmarEngine::Ref<Boat> boat; ///< the model of all others; it never leaves

private:
    void Start();
    UlmarEngine::Coroutine SendBoats();
    void OnArrived();

    int32_t m_Home = 0;
};
