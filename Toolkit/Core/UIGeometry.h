#pragma once
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "Toolkit/Core/BetterList.h"

namespace UlmarEngine::Brix {

/// A widget's quads in its own space, and a copy of their positions in its panel's space: a widget that only moved is
/// transformed again, but not filled again. The three lists have the same size, with four entries for each quad.
class UIGeometry {
public:
    BetterList<Vector3> verts;
    BetterList<Vector2> uvs;
    BetterList<Color32> cols;

    bool hasVertices() const { return verts.size > 0; }
    bool hasTransformed() const { return mRtpVerts.size > 0 && mRtpVerts.size == verts.size; }
    void Clear();
    void ApplyTransform(const Matrix4x4& widgetToPanel, bool generateNormals);
    /// Appends the transformed quads. Normals and tangents are given together, or both null.
    void WriteToBuffers(BetterList<Vector3>& v, BetterList<Vector2>& u, BetterList<Color32>& c, BetterList<Vector3>* n,
                        BetterList<Vector4>* t) const;

private:
    // In the panel's space
    BetterList<Vector3> mRtpVerts;
    Vector3 mRtpNormal;
    Vector4 mRtpTan;
};

} // namespace UlmarEngine::Brix
