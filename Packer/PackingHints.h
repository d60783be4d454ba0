#pragma once
#include <map>
#include <span>
#include <string>
#include <unordered_set>
#include <vector>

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
    /// Looks at what one level has added: its own objects, and assets and prefabs.
    void Examine(const std::string& level, std::span<Object* const> levelObjects, std::span<Object* const> assets);
    void Print() const; // a line for each kind of hint

private:
    void ExamineLevel(const std::string& level, std::span<Object* const> objects);
    void ExamineClip(Object& asset);
    void ExamineAnimated(Component& player); // an "Animation" or "Animator"
    void ExamineScript(ScriptBehaviour& script, bool isInLevel);
    void ExamineDescription(const Script::Type& type);
    void Add(const char* hint, std::string name);

    std::map<std::string, std::vector<std::string>> m_Names; // by hint
    std::unordered_set<const Script::Type*> m_ExaminedTypes;
    bool m_HasLevel = false, m_HasBody = false, m_HasBody2D = false;
};
