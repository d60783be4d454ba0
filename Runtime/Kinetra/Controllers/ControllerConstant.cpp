#include "Runtime/Kinetra/Controllers/ControllerConstant.h"
#include "Runtime/Transfer/FormerFieldNames.h"
#include <algorithm>

namespace kinetra {

bool SkeletonMaskHolds(const SkeletonMask* mask, uint32_t pathHash) {
    return mask && std::ranges::any_of(mask->m_Data, [pathHash](const SkeletonMaskElement& element) {
               return element.m_PathHash == pathHash && element.m_Weight > 0;
           });
}

const ValueArrayConstant& ControllerConstant::Parameters() const {
    static const ValueArrayConstant none;
    return m_Values ? *m_Values : none;
}

const ValueArray& ControllerConstant::DefaultParameters() const {
    static const ValueArray none;
    return m_DefaultValues ? *m_DefaultValues : none;
}

void RegisterControllerConstantRenames() {
    RegisterFormerFieldName("ControllerConstant", "m_HumanLayerCount", "m_LayerCount");
    RegisterFormerFieldName("ControllerConstant", "m_HumanLayerArray", "m_LayerArray");
    RegisterFormerFieldName("StateConstant", "m_ID", "m_PathID");
}

} // namespace kinetra
