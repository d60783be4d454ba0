/*
 * Passes sprite queries to the engine, one native call per method, and keeps no results, so a
 * caller that needs a value often should hold on to it.
 */
#include "ScriptApi/Graphics/DataUtility.h"

namespace UlmarEngine::Sprites {
namespace {
template <class T> using DataUtilityGetter = Native<T(const Sprite*)>;
DataUtilityGetter<Vector4> getOuterUV{"UlmarEngine.Sprites.DataUtility::GetOuterUV"};
DataUtilityGetter<Vector4> getInnerUV{"UlmarEngine.Sprites.DataUtility::GetInnerUV"};
DataUtilityGetter<Vector4> getPadding{"UlmarEngine.Sprites.DataUtility::GetPadding"};
DataUtilityGetter<Vector2> getMinSize{"UlmarEngine.Sprites.DataUtility::Internal_GetMinSize"};
} // namespace

// The engine functions take a bare pointer, which &* gets from the Ref.
Vector4 DataUtility::GetOuterUV(const Ref<Sprite>& sprite) { return getOuterUV(&*sprite); }
Vector4 DataUtility::GetInnerUV(const Ref<Sprite>& sprite) { return getInnerUV(&*sprite); }
Vector4 DataUtility::GetPadding(const Ref<Sprite>& sprite) { return getPadding(&*sprite); }
Vector2 DataUtility::GetMinSize(const Ref<Sprite>& sprite) { return getMinSize(&*sprite); }

} // namespace UlmarEngine::Sprites
