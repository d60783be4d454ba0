/*
 * Builds the name that an event type is registered under: arguments A and B give
 * UlmarEngine.Events.UlmarEvent`2[A,B], no arguments the bare name.
 */
#include "ScriptApi/Events/UlmarEvent.h"

std::string UlmarEngine::Events::EventTypeName(std::span<const Script::Type* const> argumentTypes) {
    std::string arguments;
    for (const Script::Type* type : argumentTypes) {
        // A reference class goes by the name of its element.
        const bool isReference = type->kind == TypeKind::Class && type->element;
        arguments.append(arguments.empty() ? "" : ",").append(isReference ? type->element->name : type->name);
    }
    const std::string name = "UlmarEngine.Events.UlmarEvent";
    return arguments.empty() ? name : name + "`" + std::to_string(argumentTypes.size()) + "[" + arguments + "]";
}
