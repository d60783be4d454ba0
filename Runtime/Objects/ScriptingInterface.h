#pragma once
#include "Runtime/Objects/ClassRegistry.h"
#include <string>

class Component;
class GameObject;
namespace Script {
class ScriptObject;
struct Type;
} // namespace Script

/// What kind of component is meant: an engine class, or a script class of script components.
struct ComponentType {
    ClassID classID;
    const Script::Type* script = nullptr;
    bool operator==(const ComponentType&) const = default;
};

/// What the object model asks of the script runtime, which installs itself here. Without one, objects have no script
/// halves. No header of Runtime/Objects knows more of scripts than this. Messages reach scripts through
/// MessageDispatchTables::AddForScripts.
class IScripting {
public:
    virtual ~IScripting() {
        if (installed == this) installed = nullptr;
    }
    static inline IScripting* installed = nullptr;

    /// The object is being destroyed: every script reference to it reads as null from now on. The script half itself
    /// stays callable until the frame ends.
    virtual void ReleaseScriptHalf(Object& object, Script::ScriptObject& half) = 0;
    virtual void FreeReleasedHalves() {} // the frame has ended

    virtual const Script::Type* GetScriptType(const Component&) { return nullptr; } // null for an engine's component
    /// The component is a script of that class or of one derived from it.
    virtual bool IsScriptOfType(const Component&, const Script::Type&) { return false; }
    /// A script component was made and is about to wake: it gets its class, with the fields' initial values.
    virtual void SetScriptType(Component&, const Script::Type&) {}
    /// Components that must be on a game object before this script is added.
    virtual std::vector<ComponentType> GetRequiredComponents(const Script::Type&) { return {}; }
    /// The script class, this or a base, of which a game object can have only one; or null.
    virtual const Script::Type* GetTypeDisallowingMultiple(const Script::Type&) { return nullptr; }
    virtual std::string GetTypeName(const Script::Type&) { return {}; }
    virtual InstanceID FindScriptOfType(const Script::Type&) { return 0; } // the asset to name in reports, or 0
    virtual void LogException(InstanceID) {} // in a catch block: logs what this object's script has thrown
    /// On any thread: the class or the file that this script component lacks, as a sentence. Empty when it lacks none.
    virtual std::string ExplainMissingScript(Object&) { return {}; }

    // For the unloading of assets
    /// How many references scripts hold to this half, in variables and in fields.
    virtual int CountReferences(const Script::ScriptObject&) { return 0; }
    /// References that scripts hold but haven't used yet, so that they have only an instance ID.
    virtual std::vector<InstanceID> GetPendingReferences() { return {}; }
    /// What the fields of this object's script half refer to, each as often as the two above count it.
    virtual std::vector<InstanceID> GetReferencesOfFields(Object&) { return {}; }
};
