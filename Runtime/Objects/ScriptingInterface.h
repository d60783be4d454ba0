#pragma once

class Object;
namespace Script {
class ScriptObject;
}

/// What the object model asks of the script runtime, which installs itself here. Without one, objects have no script
/// halves. No header of Runtime/Objects knows more of scripts than this.
class IScripting {
public:
    virtual ~IScripting() {
        if (installed == this) installed = nullptr;
    }
    /// The object is being destroyed: every script reference to it reads as null from now on. The script half itself
    /// stays callable until the frame ends.
    virtual void ReleaseScriptHalf(Object& object, Script::ScriptObject& half) = 0;
    static inline IScripting* installed = nullptr;
};
