#include "Toolkit/Core/UISnapshotPoint.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Core/FixedTexts.h"

namespace UlmarEngine::Brix {

void UISnapshotPoint::Describe(Description<UISnapshotPoint>& type) {
    type.Class<ScriptBehaviour>("UISnapshotPoint", ExecuteInEditMode(),
                                AddComponentMenu{"Brix/Internal/Snapshot Point"});
    type.Field("isOrthographic", &UISnapshotPoint::isOrthographic);
    type.Field("nearClip", &UISnapshotPoint::nearClip);
    type.Field("farClip", &UISnapshotPoint::farClip);
    type.Field("fieldOfView", &UISnapshotPoint::fieldOfView, RangeAttribute{{}, 10, 80});
    type.Field("orthoSize", &UISnapshotPoint::orthoSize);
    type.Field("thumbnail", &UISnapshotPoint::thumbnail);
    type.Method("Start", &UISnapshotPoint::Start);
}

void UISnapshotPoint::Start() {
    if (tag() != FixedTexts::kSnapshotPointTag) SetTag(FixedTexts::kSnapshotPointTag);
}

} // namespace UlmarEngine::Brix
