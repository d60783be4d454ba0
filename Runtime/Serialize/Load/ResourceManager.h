#pragma once
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"
#include <map>
#include <string>

/// Finds assets by name: those that the game's project had in its Resources folders.
class ResourceManager : public GlobalGameManager {
    ENGINE_CLASS(ResourceManager, GlobalGameManager, 147)
public:
    bool KeepsAssetsLoaded() const override { return false; } // it only lists them
    using Container = std::multimap<std::string, PPtr<Object>>;

    /// The assets with that path, as a half-open range in stored order. Upper and lower case make no difference.
    std::pair<Container::const_iterator, Container::const_iterator> FindPathEntries(std::string_view path) const {
        return m_Container.equal_range(ToLower(path));
    }
    void LoadDependencies(InstanceID asset) const; // direct and indirect ones

    // For tools that write the game's files
    void AddAsset(std::string_view path, const Object& asset);
    void AddDependencies(const Object& asset, std::vector<PPtr<Object>> needed);

private:
    struct Dependency {
        static constexpr const char* kTypeName = "ResourceManager_Dependency";
        PPtr<Object> object;
        std::vector<PPtr<Object>> dependencies;
        template <class Kind> void Transfer(Kind& transfer);
    };
    std::span<const PPtr<Object>> FindDependencies(InstanceID asset) const;
    void SortDependencies();

    Container m_Container;                     // keys are paths in lower case
    std::vector<Dependency> m_DependentAssets; // sorted by instance ID
};
inline ResourceManager* GetResourceManager() { return GetManagerInSlot<ResourceManager>(ManagerSlot::ResourceManager); }
