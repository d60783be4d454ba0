#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

class GameContents;
class Object;

/// What authors easily forget, and what the player then passes over in silence: a text without a font, an event that no
/// script hears. A game may mean it so, or mend it at run time: these are hints, and don't stop the packing.
class PackingHints {
public:
    /// The hint is a literal, followed by the names of all that it is added for.
    void Add(std::string_view hint, std::string name) { m_Names[hint].insert(std::move(name)); }
    void Print() const; // a line for each hint

private:
    std::map<std::string_view, std::set<std::string>> m_Names;
};

/// Examines all objects that a game stores.
void PrintPackingHints(std::vector<Object*> objects);

// Each area of hints has a file and one of these functions.
void AddSceneHints(const GameContents& game, PackingHints& hints);
void AddParticleHints(const GameContents& game, PackingHints& hints);
void AddAnimationHints(const GameContents& game, PackingHints& hints);
void AddCanvasHints(const GameContents& game, PackingHints& hints);
void AddToolkitHints(const GameContents& game, PackingHints& hints);
void AddMessageHints(const GameContents& game, PackingHints& hints);
void AddDescriptionHints(const GameContents& game, PackingHints& hints);
