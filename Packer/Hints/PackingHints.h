#pragma once
#include "Runtime/Objects/ClassRegistry.h"
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <unordered_set>

class AnimationClip;
class Component;
class Object;
class ScriptBehaviour;
namespace Script {
struct Type;
}

/// Names what authors easily forget, and what the player then passes over in silence: a text without a font, an event
/// that no script hears. A game may mean it so, or mend it at run time: these are hints, and don't stop the packing.
class PackingHints {
public:
    void Examine(Object& object); // each one of the game's
    void Add(std::string_view hint, std::string name);
    void Print(); // a line for each kind of hint

private:
    void ExamineClip(const AnimationClip& clip);
    void ExamineAnimated(Component& player); // an "Animation" or "Animator"
    void ExamineScript(ScriptBehaviour& script);

    std::map<std::string_view, std::set<std::string>> m_Names; // by hint, which is a literal
    std::map<InstanceID, std::string> m_ClipsWithoutObject;    // empty for clips that fit one of their players
    std::unordered_set<std::string_view> m_Answered;           // hints that one of the game's objects makes needless
    std::unordered_set<const Script::Type*> m_ExaminedTypes;
};
