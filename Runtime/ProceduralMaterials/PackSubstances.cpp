#include "Runtime/ProceduralMaterials/PackSubstances.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/ProceduralMaterials/ProceduralMaterial.h"
#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/ProceduralMaterials/SubstanceSystem.h"
#include <algorithm>
#include <map>
#include <set>

using Procedural::Linker;
using Procedural::Renderer;

LinkReports::~LinkReports() {
    for (const Report& report : m_Reports)
        ReportFormatted(__FILE__, __LINE__, report.mode, report.about, "%s", report.message.c_str());
}

void OnLinkerUIDChanged(ProceduralMaterial& material, Linker::Renumbered kind, uint32_t oldUID, uint32_t newUID) {
    if (kind == Linker::Renumbered::Output)
        for (ProceduralTexture* texture : material.GetTextures()) {
            if (texture->GetSubstanceTextureUID().package == oldUID) texture->SetSubstanceTextureUID(newUID);
            if (auto uid = texture->GetAlphaSourceUID(); uid.package == oldUID)
                texture->SetAlphaSourceUID({newUID, uid.package});
        }
    else if (auto input = std::ranges::find(material.GetInputs(), oldUID, &SubstanceInput::internalIdentifier);
             input != material.GetInputs().end())
        input->linkedIdentifier = newUID;
}

static Procedural::Channels GetChannels(const ProceduralTexture& texture) {
    enum : uint32_t { kRed, kGreen, kBlue, kAlpha };
    const uint32_t own = texture.linkedUID;
    const auto keep = [=](uint32_t channel) { return Procedural::Channel{own, channel, 0, 1}; };
    const auto invert = [=](uint32_t channel) { return Procedural::Channel{own, channel, 1, 0}; };
    constexpr int32_t kWithLevels = 1, kWithoutLevels = 0;
    switch (texture.GetUsageMode()) {
    case ProceduralTexture::kSwizzledNormals:
        return {{invert(kGreen), invert(kGreen), invert(kGreen), keep(kRed)}, kWithLevels};
    case ProceduralTexture::kNormals: return {{keep(kRed), invert(kGreen), keep(kBlue), keep(kAlpha)}, kWithLevels};
    }
    Procedural::Channel alpha = keep(texture.IsAlphaSourceGrayscale() ? kRed : kAlpha);
    if (texture.GetAlphaSource() && texture.GetAlphaSourceUID().linked)
        alpha.source = texture.GetAlphaSourceUID().linked;
    return {{keep(kRed), keep(kGreen), keep(kBlue), alpha}, kWithoutLevels};
}

Procedural::Error ShuffleOutputs(Linker& linker, ProceduralMaterial& material) {
    for (ProceduralTexture* texture : material.GetTextures()) {
        texture->linkedUID = texture->GetSubstanceTextureUID().linked;
        const auto format =
            texture->GetUploadFormat() == RGBA32 ? Procedural::PixelFormat::RGBA : Procedural::PixelFormat::PVRTC4;
        uint32_t newUID;
        if (auto error = linker.RemapOutput(newUID, format, texture->GetMipSetting(), GetChannels(*texture)))
            return error;
        texture->SetSubstanceTextureUID(newUID);
        if (!texture->GetAlphaSource()) continue;
        for (SubstanceInput& input : material.GetInputs()) // what changes the alpha changes the texture
            if (input.alteredTexturesUID.contains(texture->GetAlphaSourceUID().package))
                input.alteredTexturesUID.insert(texture->GetSubstanceTextureUID().package);
    }
    return Procedural::kNoError;
}

namespace {
/// A package that was pushed to the linker. All its graphs are there then, each for one material: a second material
/// with the same graph needs the package pushed again.
struct PushedPackage {
    struct Renumbering {
        Linker::Renumbered kind;
        uint32_t oldUID, newUID;
    };
    bool isPushed = false;
    std::set<std::string> prototypes;
    std::vector<Renumbering> renumbered; // by the first push
};

class Pack {
public:
    explicit Pack(LinkReports& reports) : m_Reports(reports) {}
    void Add(ProceduralMaterial& material);
    void Finish();

private:
    bool Push(ProceduralMaterial& material);
    void SelectOutputs();
    std::span<const uint8_t> Link();
    void Fail(ProceduralMaterial& material, const char* message);
    void FailAll(const char* message);

    LinkReports& m_Reports;
    Linker m_Linker;
    std::vector<uint8_t> m_Linked;
    std::map<SubstancePackage*, PushedPackage> m_Packages;
    std::vector<ProceduralMaterial*> m_Packed;
};

void Pack::Fail(ProceduralMaterial& material, const char* message) {
    m_Reports.Add(kReportError, material.GetInstanceID(), message);
    material.SetCannotGenerate();
}

/// Some files store a material's inputs by index, without UIDs. Looks the UIDs up in the package.
bool LearnInputUIDs(ProceduralMaterial& material) {
    const std::span<SubstanceInput> inputs = material.GetInputs();
    if (inputs.empty() || inputs[0].internalIdentifier) return true;
    Linker linker;
    std::vector<uint8_t> linked;
    if (linker.PushAssembly(material.GetPackage()->GetData()) || linker.Link(linked)) return false;
    const auto renderer = Renderer::Create(GetSubstanceSystem()->GetRenderContext(), linked);
    Renderer::InputDesc description;
    for (SubstanceInput& input : inputs)
        if (renderer && renderer->GetInputDesc(input.internalIndex, description))
            input.internalIdentifier = description.uid;
    return true;
}

bool Pack::Push(ProceduralMaterial& material) {
    PushedPackage& package = m_Packages[material.GetPackage().get()];
    const bool isNew = package.prototypes.insert(material.GetPrototypeName()).second;
    if (package.isPushed && isNew) {
        for (const auto& [kind, oldUID, newUID] : package.renumbered)
            OnLinkerUIDChanged(material, kind, oldUID, newUID);
        return true;
    }
    m_Linker.onUIDChanged = [&](Linker::Renumbered kind, uint32_t oldUID, uint32_t newUID) {
        if (!package.isPushed) package.renumbered.push_back({kind, oldUID, newUID});
        OnLinkerUIDChanged(material, kind, oldUID, newUID);
    };
    const bool succeeded = !m_Linker.PushAssembly(material.GetPackage()->GetData());
    m_Linker.onUIDChanged = nullptr;
    package.isPushed |= succeeded;
    return succeeded;
}

void Pack::Add(ProceduralMaterial& material) {
    if (material.IsSkipped()) return;
    if (!material.GetPackage()) return material.SetCannotGenerate(); // it shows its stored images
    if (!LearnInputUIDs(material)) return Fail(material, "Failed to initialize substance linker");
    for (ProceduralTexture* texture : material.GetTextures()) {
        const uint32_t alphaSource = texture->GetAlphaSourceUID().package;
        texture->SetSubstanceTextureUID(texture->GetSubstanceTextureUID().package);
        texture->SetAlphaSourceUID({alphaSource, alphaSource});
    }
    for (SubstanceInput& input : material.GetInputs()) input.linkedIdentifier = input.internalIdentifier;
    if (!Push(material)) return Fail(material, "Failed to pack substance (substanceLinkerHandlePushAssemblyMemory)");
    if (const int error = ShuffleOutputs(m_Linker, material)) {
        m_Reports.Add(kReportError, 0, FormatString("Failed to pack substance (ShuffleOutputs, %d)", error));
        return material.SetCannotGenerate();
    }
    if (material.GetFlags() & ProceduralMaterial::kConstantBuiltins)
        for (const SubstanceInput& input : material.GetInputs()) {
            if (!input.IsBuiltinConstant()) continue;
            int32_t values[4];
            std::ranges::transform(input.value.scalar, values, [](float value) { return FloatToInt(value); });
            if (m_Linker.SetConstantInput(input.linkedIdentifier, values)) break;
        }
    m_Packed.push_back(&material);
}

void Pack::SelectOutputs() {
    std::erase_if(m_Packed, [this](ProceduralMaterial* material) {
        for (const ProceduralTexture* texture : material->GetTextures())
            if (const int error = m_Linker.SelectOutput(texture->linkedUID)) {
                m_Reports.Add(kReportError, 0,
                              FormatString("Failed to pack substance (Substance_Linker_Select_Select, %d)", error));
                material->SetCannotGenerate();
                return true;
            }
        return false;
    });
}

void Pack::FailAll(const char* message) {
    m_Reports.Add(kReportError, m_Packed[0]->GetInstanceID(), message);
    for (ProceduralMaterial* material : m_Packed) material->SetCannotGenerate();
}

/// The key of linked data in the package's cache: the prototype's name, and all settings that the result depends on.
std::string GetLinkedDataName(ProceduralMaterial& material) {
    std::string name = material.GetPrototypeName();
    auto add = [&](const auto& value) { name.append(reinterpret_cast<const char*>(&value), sizeof value); };
    for (const ProceduralTexture* texture : material.GetTextures()) {
        add(GetChannels(*texture));
        add(texture->GetUploadFormat());
        add(texture->GetMipSetting());
    }
    if (material.GetFlags() & ProceduralMaterial::kConstantBuiltins)
        for (const SubstanceInput& input : material.GetInputs())
            if (input.IsBuiltinConstant()) add(input.value.scalar);
    return name;
}

/// Returns the linked graph's bytes; none, with a report, when linking failed.
std::span<const uint8_t> Pack::Link() {
    ProceduralMaterial& first = *m_Packed[0];
    SubstancePackage& package = *first.GetPackage();
    const bool isShared = m_Packed.size() == 1 && first.GetFlags() & ProceduralMaterial::kSharedLinkedData;
    const std::string name = isShared ? GetLinkedDataName(first) : "";
    if (isShared && package.HasLinkedData(name)) return package.GetLinkedData(name);
    if (m_Linker.Link(m_Linked)) {
        FailAll("Failed to pack substances (substanceLinkerHandleLink)");
        return {};
    }
    if (isShared && !package.SaveLinkedData(name, m_Linked))
        m_Reports.Add(kReportWarning, 0, FormatString("Failed to save SBSBIN data for material %s", first.GetName()));
    return m_Linked;
}

/// Finds each input's index in the renderer. Returns false if one is missing that wasn't linked as a constant.
bool FindInputIndices(ProceduralMaterial& material, const Renderer& renderer) {
    const bool hasConstants = material.GetFlags() & ProceduralMaterial::kConstantBuiltins;
    bool foundAll = true;
    for (SubstanceInput& input : material.GetInputs()) {
        Renderer::InputDesc description;
        uint32_t index = 0;
        while (renderer.GetInputDesc(index, description) && description.uid != input.linkedIdentifier) ++index;
        const bool isFound = renderer.GetInputDesc(index, description);
        input.internalIndex = isFound ? index : UINT32_MAX;
        foundAll &= isFound || (hasConstants && input.IsBuiltinConstant());
    }
    return foundAll;
}

void Pack::Finish() {
    SelectOutputs();
    if (m_Packed.empty()) return;
    const std::span<const uint8_t> bytes = Link();
    if (bytes.empty()) return;
    auto linked = std::make_shared<SubstanceLinkedData>();
    linked->renderer = Renderer::Create(GetSubstanceSystem()->GetRenderContext(), bytes);
    if (!linked->renderer) return FailAll("Failed to pack substances (substanceHandleInit)");
    for (ProceduralMaterial* material : m_Packed)
        if (FindInputIndices(*material, *linked->renderer))
            material->SetLinkedData(linked);
        else
            Fail(*material, "Failed to pack substances (SubstanceInputDesc)");
}
} // namespace

void PackSubstances(std::span<ProceduralMaterial* const> materials, LinkReports& reports) {
    if (materials.empty()) return;
    Pack pack(reports);
    for (ProceduralMaterial* material : materials) pack.Add(*material);
    pack.Finish();
}
