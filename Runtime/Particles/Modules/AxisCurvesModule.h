#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"

/// Base of the modules that hold a vector over a particle's life, one curve for each axis.
struct AxisCurvesModule : ParticleSystemModule {
    MinMaxCurve x, y, z;
    bool inWorldSpace = false; // otherwise in the system's local space

    bool IsConstant() const {
        return x.minMaxState == x.Constant && y.minMaxState == y.Constant && z.minMaxState == z.Constant;
    }
    bool AreCurvesPolynomial() const {
        return x.AreCurvesPolynomial() && y.AreCurvesPolynomial() && z.AreCurvesPolynomial();
    }
    Vector3f Evaluate(float t, const Vector3f& random) const {
        return {x.Evaluate(t, random.x), y.Evaluate(t, random.y), z.Evaluate(t, random.z)};
    }

    /// Leaves out inWorldSpace, which each module stores at another place.
    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(x, "x");
        transfer.Transfer(y, "y");
        transfer.Transfer(z, "z");
    }
};
