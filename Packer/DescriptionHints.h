#pragma once

class PackingHints;
namespace UlmarEngine {
class Object;
}

/// Names what the description of a script's class lacks, so that the engine passes over it in silence.
void ExamineDescription(const UlmarEngine::Object& script, PackingHints& hints);
