#include "Runtime/ProceduralMaterials/ProceduralMaterial.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/ProceduralMaterials/PackSubstances.h"
#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/ProceduralMaterials/SubstanceSystem.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <utility>

namespace {
/// Files store each of the sixteen bytes as a field.
struct Hash128 {
    static constexpr const char* kTypeName = "Hash128";
    uint8_t (&bytes)[16];
    template <class Kind> void Transfer(Kind& transfer) {
        static constexpr const char* kNames[] = {
            "bytes[0]", "bytes[1]", "bytes[2]",  "bytes[3]",  "bytes[4]",  "bytes[5]",  "bytes[6]",  "bytes[7]",
            "bytes[8]", "bytes[9]", "bytes[10]", "bytes[11]", "bytes[12]", "bytes[13]", "bytes[14]", "bytes[15]"};
        for (int i = 0; i < 16; ++i) transfer.Transfer(bytes[i], kNames[i]);
    }
};
} // namespace

template <class Kind> void ProceduralMaterial::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Width, "m_Width");
    transfer.Transfer(m_Height, "m_Height");
    transfer.Transfer(m_GenerateMipmaps, "m_GenerateMipmaps");
    transfer.Align();
    transfer.Transfer(m_Textures, "m_Textures");
    transfer.TransferProperty(
        "m_Flags", [&] { return m_Flags.load(); },
        [&](uint32_t flags) { m_Flags = flags & ~(kClearedWhenRead | kDetached); });
    m_Flags &= ~kInputsChanged; // the stored inputs are the current ones again
    transfer.Transfer(m_LoadingBehavior, "m_LoadingBehavior");
    transfer.Transfer(m_SubstancePackage, "m_SubstancePackage");
    transfer.Transfer(m_Inputs, "m_Inputs");
    transfer.Transfer(m_PrototypeName, "m_PrototypeName");
    if (m_PrototypeName.empty()) m_PrototypeName = GetName();
    transfer.Transfer(m_AnimationUpdateRate, "m_AnimationUpdateRate");
    Hash128 hash{m_Hash};
    transfer.Transfer(hash, "m_Hash");
}
IMPLEMENT_TRANSFER(ProceduralMaterial)

ProceduralMaterial::ProceduralMaterial()
    : m_LoadGeneration(GetSubstanceSystem() ? GetSubstanceSystem()->GetLoadGeneration() : 0) {}

// Loading

void ProceduralMaterial::AwakeAfterThreadedLoad() {
    Super::AwakeAfterThreadedLoad();
    ResolveReferences();
    ResolveAlphaSources();
    if ((m_LoadingBehavior == kGenerate || m_LoadingBehavior == kCache) && !HasPictures())
        GetSubstanceSystem()->QueueLoading(*this);
}

void ProceduralMaterial::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    const bool isResolved = mode & kAwakeThreadedPartHasRun;
    if (!isResolved) {
        if (!m_OwnTextures.empty()) GetSubstanceSystem()->Withdraw(*this); // it was awake, and has been read again
        ResolveReferences();
        ResolveAlphaSources();
    }
    // Pictures are copied here, not on the loading thread, where their textures may still be waiting for an upload.
    for (SubstanceInput& input : m_Inputs)
        if (input.IsPicture()) input.value.TakePicture();
    if ((!isResolved || HasPictures()) && !IsMadeOnRequest()) GetSubstanceSystem()->QueueSubstance(*this);
    GetSubstanceSystem()->QueueAnimation(*this);
}

bool ProceduralMaterial::HasPictures() const { return std::ranges::any_of(m_Inputs, &SubstanceInput::IsPicture); }

void ProceduralMaterial::ResolveReferences() {
    SubstanceArchive* archive = m_SubstancePackage;
    if (!archive) m_SubstancePackage = nullptr;
    m_Package = archive ? archive->GetPackage() : nullptr;
    for (SubstanceInput& input : m_Inputs)
        if (input.IsPicture() && !input.value.texture) input.value.texture = nullptr;
    // Stored images need no package.
    const bool isComplete = ResolveTextures() && (archive || m_LoadingBehavior == kBakeAndDiscard);
    if (!isComplete) SetCannotGenerate();
}

bool ProceduralMaterial::ResolveTextures() {
    m_OwnTextures.clear();
    bool isComplete = !m_Textures.empty();
    for (ProceduralTexture* texture : m_Textures)
        if (!texture)
            isComplete = false;
        else if (texture->SetSubstanceMaterial(*this))
            m_OwnTextures.push_back(texture);
    return isComplete;
}

/// Files name the texture that supplies the alpha by its type; the linker needs its UID.
void ProceduralMaterial::ResolveAlphaSources() {
    for (ProceduralTexture* texture : m_OwnTextures) {
        auto uid = texture->GetAlphaSourceUID();
        if (!texture->GetAlphaSource() || uid.package) continue;
        auto source = std::ranges::find(m_OwnTextures, texture->GetAlphaSource(), &ProceduralTexture::GetType);
        if (source == m_OwnTextures.end()) continue;
        uid.package = (*source)->GetSubstanceTextureUID().package;
        texture->SetAlphaSourceUID(uid);
    }
}

void ProceduralMaterial::ReleaseMainThreadResources() {
    {
        InstanceIDMap::Unlock worker; // the worker may need the map to finish
        if (SubstanceSystem* system = GetSubstanceSystem()) system->NotifySubstanceDestruction(*this);
    }
    for (ProceduralTexture* texture : std::exchange(m_OwnTextures, {})) texture->ForgetSubstanceMaterial(*this);
    ReleaseLinkedData();
    Super::ReleaseMainThreadResources();
}

// Copies

ProceduralMaterial* ProceduralMaterial::Clone(const ProceduralMaterial& source) {
    auto* material = CreateObject<ProceduralMaterial>();
    material->m_SubstancePackage = source.m_SubstancePackage;
    material->m_PrototypeName = source.m_PrototypeName;
    material->m_Width = source.m_Width;
    material->m_Height = source.m_Height;
    material->m_Textures = source.m_Textures;
    material->m_AnimationUpdateRate = source.m_AnimationUpdateRate;
    {
        AutoLock lock(inputLock);
        material->m_Inputs = source.m_Inputs;
    }
    material->m_LoadingBehavior = source.m_LoadingBehavior;
    material->m_Flags = (source.m_Flags & ~(kConstantBuiltins | kDetached)) | kCloneTextures | kSharedLinkedData;
    material->ResolveReferences();
    GetSubstanceSystem()->QueueAnimation(*material);
    return material;
}

void ProceduralMaterial::RebuildTextures() {
    if (m_Flags & kCloneTextures)
        CloneTextures();
    else if (m_LoadingBehavior != kBakeAndDiscard)
        GetSubstanceSystem()->QueueSubstance(*this);
}

/// A copy shares the textures of its source until it has something else to show.
void ProceduralMaterial::CloneTextures() {
    m_Flags &= ~kCloneTextures;
    if (m_LoadingBehavior == kBakeAndDiscard) return;
    for (PPtr<ProceduralTexture>& texture : m_Textures)
        if (ProceduralTexture* source = texture) texture = ProceduralTexture::Clone(*source, this);
    for (SubstanceInput& input : m_Inputs) input.flags |= SubstanceInput::kMustBeSent;
    ResolveReferences();
    NoteRequestInGame();
    GetSubstanceSystem()->QueueLoading(*this);
}

void ProceduralMaterial::NoteRequestInGame() {
    if (IsMadeOnRequest()) m_Flags |= kRequestedInGame;
}

// Inputs

const SubstanceInput* ProceduralMaterial::FindInput(std::string_view name) const {
    auto found = std::ranges::find(m_Inputs, name, &SubstanceInput::name);
    return found == m_Inputs.end() ? nullptr : &*found;
}

void ProceduralMaterial::SetInputVector(std::string_view name, float x, float y, float z, float w) {
    if (FindInput(name)) GetSubstanceSystem()->QueueInput(*this, name, {{x, y, z, w}, {}, {}});
}

void ProceduralMaterial::SetInputTexture(std::string_view name, Texture2D* texture) {
    if (!FindInput(name)) return;
    SubstanceValue value;
    value.texture = texture;
    value.TakePicture();
    GetSubstanceSystem()->QueueInput(*this, name, std::move(value));
}

void ProceduralMaterial::ApplyInputValue(std::string_view name, SubstanceValue value) {
    LinkReports reports;
    AutoLock lock(inputLock);
    auto* input = const_cast<SubstanceInput*>(FindInput(name));
    if (!input) return;
    if (input->SetValue(value) && (m_LoadingBehavior == kCache || m_LoadingBehavior == kDoNothingAndCache))
        m_Flags |= kInputsChanged;
    if (m_Flags & kConstantBuiltins && input->IsBuiltinConstant()) {
        m_Flags &= ~kConstantBuiltins;
        ReleaseLinkedData();
        ProceduralMaterial* const alone[] = {this};
        PackSubstances(alone, reports);
    }
}

void ProceduralMaterial::UpdateAnimation(float time) {
    if (m_AnimationUpdateRate <= 0) return;
    const bool isDue = time > m_LastAnimationTime + float(m_AnimationUpdateRate) / 1000;
    if (!isDue && time >= m_LastAnimationTime) return;
    m_LastAnimationTime = time;
    SetInputVector("$time", time, 0, 0, 0);
    RebuildTextures();
}

// Linked data

void ProceduralMaterial::SetLinkedData(std::shared_ptr<SubstanceLinkedData> linked) {
    m_LinkedData = std::move(linked);
    m_HasRenderHandle = bool(m_LinkedData);
}

void ProceduralMaterial::ReleaseLinkedData() {
    AutoLock lock(inputLock);
    if (!m_LinkedData) return;
    SetLinkedData(nullptr);
    for (SubstanceInput& input : m_Inputs) input.flags |= SubstanceInput::kMustBeSent;
}

ProceduralMaterial::ImageSize ProceduralMaterial::GetImageSize() const {
    static constexpr int kHighest = 11; // 2048 pixels
    auto getSide = [](int power) { return 1 << std::clamp(power, 0, kHighest); };
    if (const SubstanceInput* size = FindInput("$outputsize"))
        return {getSide(FloatToInt(size->value.scalar[0])), getSide(FloatToInt(size->value.scalar[1]))};
    return {getSide(m_Width), getSide(m_Height)};
}

// All materials

void ProceduralMaterial::ReloadAll(bool unload, bool reload) {
    if (reload) // placeholders and textures without an image
        for (ProceduralTexture* texture : FindObjectsOfClass<ProceduralTexture>())
            if (texture->GetUploadState() <= ProceduralTexture::kPlaceholder) texture->UploadToGfxDevice();
    const auto materials = FindObjectsOfClass<ProceduralMaterial>();
    if (materials.empty()) return;
    GetSubstanceSystem()->WaitAndProcess(nullptr);
    for (ProceduralMaterial* material : materials) {
        const bool canMakeImages = material->m_LoadingBehavior != kBakeAndDiscard && !material->IsSkipped();
        bool hadImages = false;
        for (ProceduralTexture* texture : material->m_OwnTextures) {
            if (!canMakeImages && reload && !texture->CanBeUploadedAgain()) continue;
            if (texture->GetUploadState() >= ProceduralTexture::kBaked) {
                texture->ResetUploadedParameters();
                hadImages = true;
            }
            if (canMakeImages && reload) continue; // new images replace the old ones
            if (unload) texture->UnloadFromGfxDevice(true);
            if (reload) texture->UploadToGfxDevice();
        }
        if (hadImages && reload) material->RebuildTextures();
    }
    GetSubstanceSystem()->WaitAndProcess(nullptr);
}
