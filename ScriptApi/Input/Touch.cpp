#include "ScriptApi/Input/Touch.h"

namespace UlmarEngine {

void Touch::Describe(Description<Touch>& type) {
    type.Struct("UlmarEngine.Touch");
    type.Field("m_FingerId", &Touch::m_FingerId);
    type.Field("m_Position", &Touch::m_Position);
    type.Field("m_RawPosition", &Touch::m_RawPosition);
    type.Field("m_PositionDelta", &Touch::m_PositionDelta);
    type.Field("m_TimeDelta", &Touch::m_TimeDelta);
    type.Field("m_TapCount", &Touch::m_TapCount);
    type.Field("m_Phase", &Touch::m_Phase);
}

} // namespace UlmarEngine
