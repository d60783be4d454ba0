#include "Runtime/Solver2D/Dynamics/Placing.h"

namespace Solver2D {

void Placing::Add(const Shift& way, Vec2 newPlace, uint32_t nextStep) {
    constexpr uint32_t kMostStepsInFrame = 5;
    constexpr float kLongestWay = 0.5f; // in metres. Any longer is a jump, as of a fallen hero who is put back
    if (!IsNew(nextStep)) {
        m_Way = {};
        m_Steps = nextStep - m_NextStep;
        if (m_Steps > kMostStepsInFrame) m_Steps = 1;
        m_NextStep = nextStep;
    }
    if (SqrMagnitude(way.At(newPlace)) < kLongestWay * kLongestWay) m_Way = m_Way + way;
}

Shift Placing::GetWay(uint32_t nextStep) const {
    if (nextStep - m_NextStep > m_Steps) return {};
    return m_Way * (1 / float(m_Steps));
}

} // namespace Solver2D
