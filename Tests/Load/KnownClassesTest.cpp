// The class IDs that lower areas know by number are those of the classes.
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Animator/Animator.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Serialize/Load/AssetBundle.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/UI/Canvas.h"

// These checks run at compile time, so a number that differs stops the build and there is no test
// to start. Whoever changes a class's ID must change KnownClasses with it, and a constant added
// there is checked only once it gets a line here.
static_assert(KnownClasses::kRigidbody2D == Rigidbody2D::kClassID);
static_assert(KnownClasses::kRigidbody == Rigidbody::kClassID);
static_assert(KnownClasses::kAnimator == Animator::kClassID);
static_assert(KnownClasses::kAnimation == Animation::kClassID);
// This is the native class, not the one of the same name that scripts derive from in UlmarEngine.
static_assert(KnownClasses::kScriptBehaviour == ScriptBehaviour::kClassID);
static_assert(KnownClasses::kScriptAsset == ScriptAsset::kClassID);
static_assert(KnownClasses::kAssetBundle == AssetBundle::kClassID);
static_assert(KnownClasses::kTerrainData == TerrainData::kClassID);
static_assert(KnownClasses::kLightmapSettings == LightmapSettings::kClassID);
static_assert(KnownClasses::kProceduralTexture == ProceduralTexture::kClassID);
static_assert(KnownClasses::kCanvas == UI::Canvas::kClassID);
