#include "Samples/Gallery/Brush.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Textures/Texture.h"

Brush::Brush() {
    constexpr uint32_t kTextureTimesLight = 0x01010103;
    m_Flat.texture = FastPropertyName("_MainTex");
    m_Mirror.texture = FastPropertyName("_Cube");
    for (ShadeWork::TextureStage* stage : {&m_Flat, &m_Mirror})
        stage->colorCombiner = stage->alphaCombiner = kTextureTimesLight;
    m_None = m_Device.CreateTextureCombiners(0, nullptr, &m_Textures, false, false);
    m_FlatTexture = m_Device.CreateTextureCombiners(1, &m_Flat, &m_Textures, false, false);
    m_MirrorTexture = m_Device.CreateTextureCombiners(1, &m_Mirror, &m_Textures, false, false);
}

Brush::~Brush() {
    for (TextureCombinersHandle* combiners : {&m_None, &m_FlatTexture, &m_MirrorTexture})
        m_Device.DeleteTextureCombiners(*combiners);
}

void Brush::Clear(const ColorRGBAf& color) {
    m_Device.Clear(kClearAll, color, 1, 0);
    m_Device.SetRasterState(m_Device.CreateRasterState({CullMode::Off, 0, 0}));
    m_Device.DisableFog();
    SetStencil(kEverywhere);
    SetBlending(kOpaque);
}

void Brush::LookFrom(const Vector3f& eye, const Vector3f& target, float degreesHigh, float wantedAspect, View view) {
    const Vector3f forward = Normalize(target - eye), right = Normalize(Cross({0, 1, 0}, forward));
    const Vector3f up = Cross(forward, right);
    Matrix4x4f matrix;
    const Vector3f axes[] = {right, up, -forward}; // devices look down -z
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) matrix.Get(row, column) = axes[row][column];
        matrix.Get(row, 3) = -Dot(axes[row], eye);
    }
    if (view == kMirroredInFloor) matrix.Scale({1, -1, 1});
    m_Device.SetViewMatrix(matrix);

    const RectInt viewport = m_Device.GetViewport();
    const float aspect = float(std::max(viewport.width, 1)) / float(std::max(viewport.height, 1));
    const float halfHeight = std::tan(degreesHigh / 2 * 3.14159265f / 180) * std::max(1.f, wantedAspect / aspect);
    Matrix4x4f projection;
    projection.SetPerspective(2 * std::atan(halfHeight) * 180 / 3.14159265f, aspect, 0.5f, 120);
    m_Device.SetProjectionMatrix(projection);
}

void Brush::SetLamps(std::span<const GfxVertexLight> lamps, const ColorRGBAf& ambient) {
    for (size_t i = 0; i < lamps.size(); ++i) m_Device.SetLight(int(i), lamps[i]);
    m_Device.DisableLights(int(lamps.size()));
    m_Device.SetAmbient(ambient);
}

void Brush::Place(const Matrix4x4f& world) { m_Device.SetWorldMatrixAndType(world, kNoScaleTransform); }
void Brush::PlaceAt(const Vector3f& position, float degreesRound) {
    Matrix4x4f world;
    world.SetTR(position, EulerToQuaternion({0, degreesRound * 3.14159265f / 180, 0}));
    Place(world);
}

void Brush::SetBlending(Blending blending) {
    GfxBlendState state;
    if (blending == kGlass) state.srcBlend = BlendMode::SrcAlpha, state.dstBlend = BlendMode::OneMinusSrcAlpha;
    if (blending == kLight) state.srcBlend = BlendMode::SrcAlpha, state.dstBlend = BlendMode::One;
    if (blending == kInvisible) state.renderTargetWriteMask = 0;
    m_Device.SetBlendState(m_Device.CreateBlendState(state), 0);
    m_Device.SetDepthState(m_Device.CreateDepthState({blending == kOpaque, CompareFunction::LessEqual}));
}

void Brush::SetStencil(Stencil stencil) {
    GfxStencilState state;
    state.stencilEnable = stencil != kEverywhere;
    if (stencil == kMarking) state.stencilPassOpFront = state.stencilPassOpBack = StencilOp::Replace;
    if (stencil == kWhereMarked) state.stencilFuncFront = state.stencilFuncBack = CompareFunction::Equal;
    m_Device.SetStencilState(m_Device.CreateStencilState(state), 1);
}

TextureCombinersHandle Brush::GetCombiners(Texture* texture, Vector2f offset) {
    if (!texture) return m_None;
    const bool isMirror = texture->GetDimension() == kTexDimCube;
    ShadeWork::TexEnv& slot = m_Textures.SetTextureByID(isMirror ? m_Mirror.texture : m_Flat.texture,
                                                        texture->GetTextureID(), texture->GetDimension());
    slot.texGenMode = isMirror ? kTexGenCubeReflect : kTexGenNone;
    slot.SetOffset(offset.x, offset.y);
    return isMirror ? m_MirrorTexture : m_FlatTexture;
}

void Brush::Take(const Paint& paint) {
    m_Device.SetFFLighting(paint.isLit, paint.shine > 0, kColorMaterialNone);
    m_Device.SetColor(paint.color);
    const ColorRGBAf shine = ColorRGBAf{1, 1, 1, 1} * paint.shine;
    m_Device.SetMaterial(paint.color, paint.color, shine, paint.color * paint.glow, 0.3f);
    m_Device.SetTextureCombiners(GetCombiners(paint.texture, paint.textureOffset), &m_Textures);
}

void Brush::DrawGlow(const Vector3f& center, float radius, const ColorRGBAf& color) {
    constexpr int kCorners = 24;
    Take({.isLit = false});
    m_Device.ImmediateBegin(kPrimitiveTriangles);
    auto corner = [&](int i) {
        const float angle = 2 * 3.14159265f * float(i) / kCorners;
        m_Device.ImmediateColor(color.r, color.g, color.b, 0);
        m_Device.ImmediateVertex(center.x + radius * std::cos(angle), center.y + radius * std::sin(angle), center.z);
    };
    for (int i = 0; i < kCorners; ++i) {
        m_Device.ImmediateColor(color.r, color.g, color.b, color.a);
        m_Device.ImmediateVertex(center.x, center.y, center.z);
        corner(i);
        corner(i + 1);
    }
    m_Device.ImmediateEnd();
}
