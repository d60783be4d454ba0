#pragma once
#include "Runtime/ProceduralMaterials/SubstanceArchive.h"
#include "Runtime/ProceduralMaterials/SubstanceInput.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Threads/Mutex.h"
#include <atomic>

class ProceduralTexture;

/// The renderer of a linked graph, shared by all materials that were linked together.
struct SubstanceLinkedData : Labeled<MemLabel::Substance> {
    std::unique_ptr<Procedural::Renderer> renderer;
};

/// A material that makes its textures itself: they are the outputs of a graph, and the graph's inputs are properties of
/// the material. The images are made on a thread of their own (SubstanceSystem).
class ProceduralMaterial : public Material {
    ENGINE_CLASS(ProceduralMaterial, Material, 185)
public:
    enum Flags : uint32_t {
        kClearedWhenRead = 0x1,
        kAnimated = 0x4,          // "$time" follows the clock
        kCloneTextures = 0x8,     // the textures are the source's, until the next rebuild copies them
        kConstantBuiltins = 0x20, // the size of the images and the random seed are linked as constants
        kRequestedInGame = 0x40,  // images were requested that aren't generated on loading
        kSharedLinkedData = 0x80, // linked alone, so the package's cache can be used
        kCannotGenerate = 0x800,  // something is missing or damaged; never tried again
        kKeepPixels = 0x1000,     // the textures keep a copy of their generated images
        kDetached = 0x4000,       // the material or one of its textures is destroyed
        kInputsChanged = 0x10000,
    };
    enum LoadingBehavior : int {
        kDoNothing,
        kGenerate,
        kBakeAndKeep,
        kBakeAndDiscard, // the stored images are all that a game has
        kCache,
        kDoNothingAndCache
    };

    ProceduralMaterial();
    /// Makes a renderer's own copy of a material. Copies only the fields of this class; the caller copies Material's.
    static ProceduralMaterial* Clone(const ProceduralMaterial& source);

    // The inputs. A change counts if RebuildTextures follows in the same frame.
    const SubstanceInput* FindInput(std::string_view name) const;
    void SetInputVector(std::string_view name, float x, float y, float z, float w);
    void SetInputTexture(std::string_view name, Texture2D* texture);
    void RebuildTextures();
    void UpdateAnimation(float time); // in seconds

    /// Called when all textures are reloaded.
    static void ReloadAll(bool unload, bool reload);

    bool KeepsPixels() const { return m_Flags & kKeepPixels; }
    bool IsAnimated() const { return m_Flags & kAnimated; }
    uint32_t GetFlags() const { return m_Flags; }

    // For SubstanceSystem and PackSubstances, which run on the worker too.
    bool IsSkipped() const { return m_Flags & (kCannotGenerate | kDetached); }
    void SetCannotGenerate() { m_Flags |= kCannotGenerate; }
    void Detach() { m_Flags |= kDetached; }
    void NoteRequestInGame();
    bool HasRenderHandle() const { return m_HasRenderHandle; }
    void ApplyInputValue(std::string_view name, SubstanceValue value);
    int GetLoadGeneration() const { return m_LoadGeneration; }
    void ForgetTexture(ProceduralTexture& texture) { std::erase(m_OwnTextures, &texture); }

    /// Guards the inputs and the linked data of all materials.
    static inline Mutex inputLock;
    const std::string& GetPrototypeName() const { return m_PrototypeName; }
    const std::shared_ptr<SubstancePackage>& GetPackage() const { return m_Package; }
    std::span<ProceduralTexture* const> GetTextures() const { return m_OwnTextures; }
    std::span<SubstanceInput> GetInputs() { return m_Inputs; }
    const std::shared_ptr<SubstanceLinkedData>& GetLinkedData() const { return m_LinkedData; }
    void SetLinkedData(std::shared_ptr<SubstanceLinkedData> linked);
    void ReleaseLinkedData();
    struct ImageSize {
        int width, height;
    };
    ImageSize GetImageSize() const;
    bool GeneratesMipmaps() const { return m_GenerateMipmaps; }

    void AwakeAfterThreadedLoad() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

protected:
    ~ProceduralMaterial() override { ProceduralMaterial::ReleaseMainThreadResources(); }

private:
    bool IsMadeOnRequest() const { return m_LoadingBehavior == kDoNothing || m_LoadingBehavior == kDoNothingAndCache; }
    bool HasPictures() const;
    void ResolveReferences();
    bool ResolveTextures();
    void ResolveAlphaSources();
    Material* CloneForInstance() const override { return Clone(*this); }
    void CloneTextures();

    PPtr<SubstanceArchive> m_SubstancePackage;
    std::shared_ptr<SubstancePackage> m_Package;
    std::shared_ptr<SubstanceLinkedData> m_LinkedData;
    std::atomic<bool> m_HasRenderHandle = false;
    std::string m_PrototypeName;   // name of the graph in the package
    int m_Width = 9, m_Height = 9; // size of the images, as exponents of 2
    bool m_GenerateMipmaps = true;
    std::vector<PPtr<ProceduralTexture>> m_Textures;
    std::vector<ProceduralTexture*> m_OwnTextures; // those of m_Textures whose images this material makes
    std::vector<SubstanceInput> m_Inputs;
    uint8_t m_Hash[16] = {};
    int m_AnimationUpdateRate = 42; // in milliseconds; 0 or less stops the animation
    float m_LastAnimationTime = 0;
    std::atomic<uint32_t> m_Flags = 0;
    int m_LoadingBehavior = kGenerate;
    const int m_LoadGeneration;
};
