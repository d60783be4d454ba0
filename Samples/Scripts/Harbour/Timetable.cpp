/*
 * Describes the timetable as a data asset with two fields and no methods.
 */
#include "Samples/Scripts/Harbour/Timetable.h"

void Timetable::Describe(UlmarEngine::Description<Timetable>& type) {
    type.Class<ScriptableObject>("Timetable");
    type.Field("departures", &Timetable::departures);
    type.Field("speed", &Timetable::speed);
}
