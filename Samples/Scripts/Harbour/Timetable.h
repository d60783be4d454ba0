#pragma once
#include "ScriptApi/Object/ScriptableObject.h"

/// An asset: when boats leave, and how fast.
class Timetable : public UlmarEngine::ScriptableObject {
public:
    static void Describe(UlmarEngine::Description<Timetable>& type);

    UlmarEngine::List<float> departures; ///< seconds between one and the next
    float speed = 4;                     ///< metres a second
};
