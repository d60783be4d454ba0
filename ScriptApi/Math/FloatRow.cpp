/*
 * Builds the exception for ElementAt, outside the template that calls it.
 */
#include "ScriptApi/Math/FloatRow.h"

void UlmarEngine::ThrowNoElement(const Type& type, int32_t index) {
    throw IndexOutOfRangeException(std::string(type.ShortName()) + " has no element " + std::to_string(index) + ".");
}
