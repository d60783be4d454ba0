#include "Runtime/ShadeWork/ParserProperty.h"
#include "Runtime/Core/Text/Compare.h"

void ShadeWork::ParserProperty::AddAttribute(std::string_view attribute) {
    if (StrICmp(attribute, "HideInInspector") == 0)
        flags |= kHideInInspector;
    else if (StrICmp(attribute, "PerRendererData") == 0)
        flags |= kPerRendererData;
    else
        attributes.emplace_back(attribute);
}
