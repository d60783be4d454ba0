#include "Toolkit/Core/UIGeometry.h"
#include <cassert>

namespace UlmarEngine::Brix {

void UIGeometry::Clear() {
    verts.Clear();
    uvs.Clear();
    cols.Clear();
    mRtpVerts.Clear();
}

void UIGeometry::ApplyTransform(const Matrix4x4& widgetToPanel, bool generateNormals) {
    mRtpVerts.Clear();
    for (const Vector3& vertex : verts) mRtpVerts.Add(widgetToPanel.MultiplyPoint3x4(vertex));
    if (!generateNormals || !hasVertices()) return;

    mRtpNormal = widgetToPanel.MultiplyVector(Vector3::back()).normalized();
    const Vector3 tangent = widgetToPanel.MultiplyVector(Vector3::right()).normalized();
    mRtpTan = {tangent.x, tangent.y, tangent.z, -1};
}

void UIGeometry::WriteToBuffers(BetterList<Vector3>& v, BetterList<Vector2>& u, BetterList<Color32>& c,
                                BetterList<Vector3>* n, BetterList<Vector4>* t) const {
    assert(!n == !t && "Normals and tangents are given together, or both null.");
    const int count = mRtpVerts.size;
    v.AddFirst(mRtpVerts, count);
    u.AddFirst(uvs, count);
    c.AddFirst(cols, count);
    if (!n) return;
    for (int i = 0; i < count; ++i) {
        n->Add(mRtpNormal);
        t->Add(mRtpTan);
    }
}

} // namespace UlmarEngine::Brix
