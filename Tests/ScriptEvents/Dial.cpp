/*
 * Makes the event of Dial and the methods of Radio known by name, which is how stored listeners
 * find their targets. Private methods can be listed because Describe is a member.
 */
#include "Tests/ScriptEvents/Dial.h"

void Dial::Describe(Description<Dial>& type) {
    type.Class<ScriptBehaviour>("Dial");
    type.Field("onTurned", &Dial::onTurned);
}

void Radio::Describe(Description<Radio>& type) {
    type.Class<ScriptBehaviour>("Radio");
    type.Method("SetVolume", &Radio::SetVolume);
    type.Method("Mute", &Radio::Mute);
    type.Method("Tune", &Radio::Tune);
    type.Method("Show", &Radio::Show);
    type.Method("Power", &Radio::Power);
    type.Method("Follow", &Radio::Follow);
    type.Method("TakeAnything", &Radio::TakeAnything);
    type.Method("Count", &Radio::Count);
}
