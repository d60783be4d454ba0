#include "Runtime/ShadeWork/Scanner/Keywords.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include "Runtime/GfxDevice/RenderStates.h"
#include <algorithm>
#include <array>

namespace ShadeWork {
static constexpr int kGeneral = kInitial | kTexGenMode | kBindChannel | kCompareFunction | kColorMaskBits;
static constexpr int kParameters = kInitial | kTextureBlock;

// A word may have several rows, but no two for one condition.
static constexpr Keyword kKeywords[] = {
    // Structure
    {"shader", kGeneral, Token::Shader},
    {"properties", kGeneral, Token::Properties},
    {"category", kGeneral, Token::Category},
    {"subshader", kGeneral, Token::SubShader},
    {"fallback", kGeneral, Token::Fallback},
    {"dependency", kGeneral, Token::Dependency},
    {"customeditor", kGeneral, Token::CustomEditor},
    {"tags", kGeneral, Token::Tags},
    {"name", kGeneral, Token::Name},
    {"lod", kGeneral, Token::LOD},
    {"gpuprogramid", kGeneral, Token::GpuProgramID},
    {"pass", kGeneral, Token::Pass, 0, kInitial},
    {"grabpass", kGeneral, Token::GrabPass, 0, kInitial},
    {"usepass", kGeneral, Token::UsePass, 0, kInitial},
    {"program", kGeneral, Token::Program, 0, kInitial},
    {"subprogram", kGeneral, Token::SubProgram, 0, kInitial},
    {"range", kGeneral | kFogBlock, Token::Range},
    {"color", (kGeneral & ~kBindChannel) | kFogBlock, Token::Color},

    // Render state
    {"on", kGeneral, Token::On},
    {"true", kGeneral, Token::On},
    {"off", kGeneral, Token::Off},
    {"false", kGeneral, Token::Off},
    {"zwrite", kGeneral, Token::ZWrite},
    {"offset", kGeneral, Token::Offset},
    {"alphatomask", kGeneral, Token::AlphaToMask},
    {"cull", kGeneral, Token::Cull},
    {"front", kGeneral, Token::CullMode, int(CullMode::Front)},
    {"back", kGeneral, Token::CullMode, int(CullMode::Back)},
    {"ztest", kGeneral, Token::ZTest, 0, kCompareFunction},
    {"alphatest", kGeneral, Token::AlphaTest, 0, kCompareFunction},
    {"never", kCompareFunction, Token::CompareFunc, int(CompareFunction::Never), kInitial},
    {"less", kCompareFunction, Token::CompareFunc, int(CompareFunction::Less), kInitial},
    {"equal", kCompareFunction, Token::CompareFunc, int(CompareFunction::Equal), kInitial},
    {"lequal", kCompareFunction, Token::CompareFunc, int(CompareFunction::LessEqual), kInitial},
    {"greater", kCompareFunction, Token::CompareFunc, int(CompareFunction::Greater), kInitial},
    {"notequal", kCompareFunction, Token::CompareFunc, int(CompareFunction::NotEqual), kInitial},
    {"gequal", kCompareFunction, Token::CompareFunc, int(CompareFunction::GreaterEqual), kInitial},
    {"always", kCompareFunction, Token::CompareFunc, int(CompareFunction::Always), kInitial},
    {"colormask", kGeneral, Token::ColorMask, 0, kColorMaskBits},

    // Blending. No device has a blend colour: the constant factors stand for one and zero.
    {"blend", kGeneral, Token::Blend, 0, kInitial},
    {"blendop", kGeneral, Token::BlendOp, 0, kInitial},
    {"zero", kGeneral, Token::BlendFactor, int(BlendMode::Zero)},
    {"one", kGeneral, Token::BlendFactor, int(BlendMode::One)},
    {"dstcolor", kGeneral, Token::BlendFactor, int(BlendMode::DstColor)},
    {"srccolor", kGeneral, Token::BlendFactor, int(BlendMode::SrcColor)},
    {"oneminusdstcolor", kGeneral, Token::BlendFactor, int(BlendMode::OneMinusDstColor)},
    {"srcalpha", kGeneral, Token::BlendFactor, int(BlendMode::SrcAlpha)},
    {"oneminussrccolor", kGeneral, Token::BlendFactor, int(BlendMode::OneMinusSrcColor)},
    {"dstalpha", kGeneral, Token::BlendFactor, int(BlendMode::DstAlpha)},
    {"oneminusdstalpha", kGeneral, Token::BlendFactor, int(BlendMode::OneMinusDstAlpha)},
    {"srcalphasaturate", kGeneral, Token::BlendFactor, int(BlendMode::SrcAlphaSaturate)},
    {"oneminussrcalpha", kGeneral, Token::BlendFactor, int(BlendMode::OneMinusSrcAlpha)},
    {"constantcolor", kGeneral, Token::BlendFactor, int(BlendMode::One)},
    {"oneminusconstantcolor", kGeneral, Token::BlendFactor, int(BlendMode::Zero)},
    {"constantalpha", kGeneral, Token::BlendFactor, int(BlendMode::One)},
    {"oneminusconstantalpha", kGeneral, Token::BlendFactor, int(BlendMode::Zero)},
    {"add", kGeneral, Token::BlendOperation, int(BlendOp::Add)},
    {"sub", kGeneral, Token::BlendOperation, int(BlendOp::Subtract)},
    {"revsub", kGeneral, Token::BlendOperation, int(BlendOp::ReverseSubtract)},
    {"min", kGeneral, Token::BlendOperation, int(BlendOp::Min)},
    {"max", kGeneral, Token::BlendOperation, int(BlendOp::Max)},
    {"logicalclear", kGeneral, Token::BlendOperation, int(BlendOp::LogicalClear)},
    {"logicalset", kGeneral, Token::BlendOperation, int(BlendOp::LogicalSet)},
    {"logicalcopy", kGeneral, Token::BlendOperation, int(BlendOp::LogicalCopy)},
    {"logicalcopyinverted", kGeneral, Token::BlendOperation, int(BlendOp::LogicalCopyInverted)},
    {"logicalnoop", kGeneral, Token::BlendOperation, int(BlendOp::LogicalNoop)},
    {"logicalinvert", kGeneral, Token::BlendOperation, int(BlendOp::LogicalInvert)},
    {"logicaland", kGeneral, Token::BlendOperation, int(BlendOp::LogicalAnd)},
    {"logicalnand", kGeneral, Token::BlendOperation, int(BlendOp::LogicalNand)},
    {"logicalor", kGeneral, Token::BlendOperation, int(BlendOp::LogicalOr)},
    {"logicalnor", kGeneral, Token::BlendOperation, int(BlendOp::LogicalNor)},
    {"logicalxor", kGeneral, Token::BlendOperation, int(BlendOp::LogicalXor)},
    {"logicalequiv", kGeneral, Token::BlendOperation, int(BlendOp::LogicalEquiv)},
    {"logicalandreverse", kGeneral, Token::BlendOperation, int(BlendOp::LogicalAndReverse)},
    {"logicalandinverted", kGeneral, Token::BlendOperation, int(BlendOp::LogicalAndInverted)},
    {"logicalorreverse", kGeneral, Token::BlendOperation, int(BlendOp::LogicalOrReverse)},
    {"logicalorinverted", kGeneral, Token::BlendOperation, int(BlendOp::LogicalOrInverted)},

    // Stencil
    {"stencil", kGeneral, Token::Stencil, 0, kStencilBlock},
    {"ref", kStencilBlock, Token::Ref},
    {"readmask", kStencilBlock, Token::ReadMask},
    {"writemask", kStencilBlock, Token::WriteMask},
    {"comp", kStencilBlock, Token::Comp},
    {"pass", kStencilBlock, Token::StencilPass},
    {"fail", kStencilBlock, Token::StencilFail},
    {"zfail", kStencilBlock, Token::StencilZFail},
    {"compfront", kStencilBlock, Token::CompFront},
    {"passfront", kStencilBlock, Token::PassFront},
    {"failfront", kStencilBlock, Token::FailFront},
    {"zfailfront", kStencilBlock, Token::ZFailFront},
    {"compback", kStencilBlock, Token::CompBack},
    {"passback", kStencilBlock, Token::PassBack},
    {"failback", kStencilBlock, Token::FailBack},
    {"zfailback", kStencilBlock, Token::ZFailBack},
    {"never", kStencilBlock, Token::CompareFunc, int(CompareFunction::Never)},
    {"less", kStencilBlock, Token::CompareFunc, int(CompareFunction::Less)},
    {"equal", kStencilBlock, Token::CompareFunc, int(CompareFunction::Equal)},
    {"lequal", kStencilBlock, Token::CompareFunc, int(CompareFunction::LessEqual)},
    {"greater", kStencilBlock, Token::CompareFunc, int(CompareFunction::Greater)},
    {"notequal", kStencilBlock, Token::CompareFunc, int(CompareFunction::NotEqual)},
    {"gequal", kStencilBlock, Token::CompareFunc, int(CompareFunction::GreaterEqual)},
    {"always", kStencilBlock, Token::CompareFunc, int(CompareFunction::Always)},
    {"keep", kStencilBlock, Token::StencilOp, int(StencilOp::Keep)},
    {"zero", kStencilBlock, Token::StencilOp, int(StencilOp::Zero)},
    {"replace", kStencilBlock, Token::StencilOp, int(StencilOp::Replace)},
    {"incrsat", kStencilBlock, Token::StencilOp, int(StencilOp::IncrementSaturate)},
    {"decrsat", kStencilBlock, Token::StencilOp, int(StencilOp::DecrementSaturate)},
    {"invert", kStencilBlock, Token::StencilOp, int(StencilOp::Invert)},
    {"incrwrap", kStencilBlock, Token::StencilOp, int(StencilOp::IncrementWrap)},
    {"decrwrap", kStencilBlock, Token::StencilOp, int(StencilOp::DecrementWrap)},

    // Fixed-function lighting and fog
    {"lighting", kGeneral, Token::Lighting},
    {"separatespecular", kGeneral, Token::SeparateSpecular},
    {"material", kGeneral, Token::Material},
    {"ambient", kGeneral, Token::Ambient},
    {"diffuse", kGeneral, Token::Diffuse},
    {"specular", kGeneral, Token::Specular},
    {"emission", kGeneral, Token::Emission},
    {"shininess", kGeneral, Token::Shininess},
    {"colormaterial", kGeneral, Token::ColorMaterial, 0, kColorMaterialMode},
    {"emission", kColorMaterialMode, Token::ColorMaterialMode, kColorMaterialEmission, kInitial},
    {"ambientanddiffuse", kColorMaterialMode, Token::ColorMaterialMode, kColorMaterialAmbientAndDiffuse, kInitial},
    {"fog", kGeneral, Token::Fog, 0, kFogBlock},
    {"mode", kFogBlock, Token::Mode},
    {"density", kFogBlock, Token::Density},
    {"off", kFogBlock, Token::FogMode, kFogDisabled},
    {"linear", kFogBlock, Token::FogMode, kFogLinear},
    {"exp", kFogBlock, Token::FogMode, kFogExp},
    {"exp2", kFogBlock, Token::FogMode, kFogExp2},
    {"global", kFogBlock, Token::FogMode, kFogUnknown},

    // Textures
    {"settexture", kParameters, Token::SetTexture, 0, kTextureBlock},
    {"2d", kParameters, Token::TextureDimension, kTexDim2D, kTextureBlock},
    {"rect", kParameters, Token::TextureDimension, kTexDim2D, kTextureBlock},
    {"3d", kParameters, Token::TextureDimension, kTexDim3D, kTextureBlock},
    {"cube", kParameters, Token::TextureDimension, kTexDimCube, kTextureBlock},
    {"any", kParameters, Token::TextureDimension, kTexDimAny, kTextureBlock},
    {"constantcolor", kTextureBlock, Token::ConstantColor},
    {"combine", kTextureBlock, Token::Combine},
    {"lerp", kTextureBlock, Token::Lerp},
    {"dot3", kTextureBlock, Token::Dot3},
    {"dot3rgba", kTextureBlock, Token::Dot3RGBA},
    {"double", kTextureBlock, Token::Double},
    {"quad", kTextureBlock, Token::Quad},
    {"lightmapmode", kTextureBlock, Token::LightmapMode},
    {"one", kTextureBlock, Token::OneSource},
    {"previous", kTextureBlock, Token::CombinerSource, kCombinerSourcePrevious},
    {"texture", kTextureBlock, Token::CombinerSource, kCombinerSourceTexture},
    {"constant", kTextureBlock, Token::CombinerSource, kCombinerSourceConstant},
    {"primary", kTextureBlock, Token::CombinerSource, kCombinerSourcePrimary},
    {"texgen", kTextureBlock, Token::TexGen, 0, kTexGenMode},
    {"spheremap", kTexGenMode, Token::TexGenMode, kTexGenSphereMap, kTextureBlock},
    {"objectlinear", kTexGenMode, Token::TexGenMode, kTexGenObjectLinear, kTextureBlock},
    {"eyelinear", kTexGenMode, Token::TexGenMode, kTexGenEyeLinear, kTextureBlock},
    {"cubereflect", kTexGenMode, Token::TexGenMode, kTexGenCubeReflect, kTextureBlock},
    {"cubenormal", kTexGenMode, Token::TexGenMode, kTexGenCubeNormal, kTextureBlock},

    // Vertex channels
    {"bindchannels", kGeneral, Token::BindChannels},
    {"bind", kGeneral, Token::Bind, 0, kBindChannel},
    {"bind", kTextureBlock, Token::Bind},
    {"vertex", kBindChannel, Token::Channel, kVertexInputPosition, kInitial},
    {"color", kBindChannel, Token::Channel, kVertexInputColor, kInitial},
    {"color0", kBindChannel, Token::Channel, kVertexInputColor, kInitial},
    {"normal", kBindChannel, Token::Channel, kVertexInputNormal, kInitial},
    {"texcoord", kBindChannel, Token::Channel, kVertexInputTexCoords, kInitial},
    {"texcoord0", kBindChannel, Token::Channel, kVertexInputTexCoord0, kInitial},
    {"texcoord1", kBindChannel, Token::Channel, kVertexInputTexCoord0 + 1, kInitial},
    {"texcoord2", kBindChannel, Token::Channel, kVertexInputTexCoord0 + 2, kInitial},
    {"texcoord3", kBindChannel, Token::Channel, kVertexInputTexCoord0 + 3, kInitial},
    {"texcoord4", kBindChannel, Token::Channel, kVertexInputTexCoord0 + 4, kInitial},
    {"texcoord5", kBindChannel, Token::Channel, kVertexInputTexCoord0 + 5, kInitial},
    {"texcoord6", kBindChannel, Token::Channel, kVertexInputTexCoord0 + 6, kInitial},
    {"texcoord7", kBindChannel, Token::Channel, kVertexInputTexCoord0 + 7, kInitial},
    {"attr0", kBindChannel, Token::Channel, kVertexInputAttribute0, kInitial},
    {"attr1", kBindChannel, Token::Channel, kVertexInputAttribute0 + 1, kInitial},
    {"attr2", kBindChannel, Token::Channel, kVertexInputAttribute0 + 2, kInitial},
    {"attr3", kBindChannel, Token::Channel, kVertexInputAttribute0 + 3, kInitial},
    {"attr4", kBindChannel, Token::Channel, kVertexInputAttribute0 + 4, kInitial},
    {"attr5", kBindChannel, Token::Channel, kVertexInputAttribute0 + 5, kInitial},
    {"attr6", kBindChannel, Token::Channel, kVertexInputAttribute0 + 6, kInitial},
    {"attr7", kBindChannel, Token::Channel, kVertexInputAttribute0 + 7, kInitial},
    {"attr8", kBindChannel, Token::Channel, kVertexInputAttribute0 + 8, kInitial},
    {"attr9", kBindChannel, Token::Channel, kVertexInputAttribute0 + 9, kInitial},
    {"attr10", kBindChannel, Token::Channel, kVertexInputAttribute0 + 10, kInitial},
    {"attr11", kBindChannel, Token::Channel, kVertexInputAttribute0 + 11, kInitial},
    {"attr12", kBindChannel, Token::Channel, kVertexInputAttribute0 + 12, kInitial},
    {"attr13", kBindChannel, Token::Channel, kVertexInputAttribute0 + 13, kInitial},
    {"attr14", kBindChannel, Token::Channel, kVertexInputAttribute0 + 14, kInitial},
    {"attr15", kBindChannel, Token::Channel, kVertexInputAttribute0 + 15, kInitial},

    // Parameters of sub-programs
    {"int", kParameters, Token::Float},
    {"float", kParameters, Token::Float},
    {"vector", kParameters, Token::Vector},
    {"matrix", kParameters, Token::Matrix},
    {"matrixhalf", kParameters, Token::MatrixHalf},
    {"scalarint", kParameters, Token::ScalarInt},
    {"vectorint", kParameters, Token::VectorInt},
    {"scalarbool", kParameters, Token::ScalarBool},
    {"vectorbool", kParameters, Token::VectorBool},
    {"scalarhalf", kParameters, Token::ScalarHalf},
    {"vectorhalf", kParameters, Token::VectorHalf},
    {"scalarshort", kParameters, Token::ScalarShort},
    {"vectorshort", kParameters, Token::VectorShort},
    {"keywords", kParameters, Token::Keywords},
    {"constbuffer", kParameters, Token::ConstBuffer},
    {"bindcb", kParameters, Token::BindCB},
    {"setbuffer", kParameters, Token::SetBuffer},
};

static constexpr auto kSortedKeywords = [] {
    auto sorted = std::to_array(kKeywords);
    std::ranges::sort(sorted, {}, &Keyword::word);
    return sorted;
}();
static constexpr size_t kLongestKeyword =
    std::ranges::max(kKeywords, {}, [](const Keyword& keyword) { return keyword.word.size(); }).word.size();

const Keyword* FindKeyword(std::string_view word, StartCondition condition) {
    if (word.size() > kLongestKeyword) return nullptr;
    char letters[kLongestKeyword];
    for (size_t i = 0; i < word.size(); ++i) letters[i] = ToLower(word[i]);

    std::string_view lowerCase(letters, word.size());
    for (const Keyword& keyword : std::ranges::equal_range(kSortedKeywords, lowerCase, {}, &Keyword::word))
        if (keyword.conditions & condition) return &keyword;
    return nullptr;
}
} // namespace ShadeWork
