#pragma once
#include "Runtime/Solver2D/Base/Log.h"
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

/// Logs a joint as code: the common lines at once, a line for each field, and the closing line at its end.
class JointDump {
public:
    JointDump(const Joint& joint, const char* definitionName) : m_Index(joint.index) {
        Log("  Solver2D::%s jd;\n", definitionName);
        Log("  jd.bodyA = bodies[%d];\n", joint.GetBodyA().ToSolverBody().index);
        Log("  jd.bodyB = bodies[%d];\n", joint.GetBodyB().ToSolverBody().index);
        Field("collideConnected", joint.GetCollideConnected());
    }
    ~JointDump() { Log("  joints[%d] = m_world->CreateJoint(&jd);\n", m_Index); }

    void Field(const char* name, bool value) { Log("  jd.%s = bool(%d);\n", name, value); }
    void Field(const char* name, float value) { Log("  jd.%s = %.15lef;\n", name, value); }
    void Field(const char* name, Vec2 value) { Log("  jd.%s.Set(%.15lef, %.15lef);\n", name, value.x, value.y); }
    void Field(const char* name, const Joint* value) { Log("  jd.%s = joints[%d];\n", name, value->index); }

private:
    int m_Index;
};

} // namespace Solver2D
