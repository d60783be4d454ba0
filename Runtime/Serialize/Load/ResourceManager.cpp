#include "Runtime/Serialize/Load/ResourceManager.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <unordered_set>

template <class Kind> void ResourceManager::Dependency::Transfer(Kind& transfer) {
    transfer.Transfer(object, "m_Object");
    transfer.Transfer(dependencies, "m_Dependencies");
}

template <class Kind> void ResourceManager::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Container, "m_Container");
    transfer.Transfer(m_DependentAssets, "m_DependentAssets");
    if (transfer.IsReading()) SortDependencies();
}
IMPLEMENT_TRANSFER(ResourceManager)

void ResourceManager::SortDependencies() {
    std::ranges::stable_sort(m_DependentAssets, {}, [](auto& each) { return each.object.GetInstanceID(); });
}

std::span<const PPtr<Object>> ResourceManager::FindDependencies(InstanceID asset) const {
    auto found =
        std::ranges::lower_bound(m_DependentAssets, asset, {}, [](auto& each) { return each.object.GetInstanceID(); });
    if (found == m_DependentAssets.end() || found->object.GetInstanceID() != asset) return {};
    return found->dependencies;
}

void ResourceManager::LoadDependencies(InstanceID asset) const {
    std::unordered_set<InstanceID> visited{asset};
    std::vector<std::span<const PPtr<Object>>> open{FindDependencies(asset)}; // left to load, at each depth
    while (!open.empty()) {
        if (open.back().empty()) {
            open.pop_back();
            continue;
        }
        const InstanceID next = open.back().front().GetInstanceID();
        open.back() = open.back().subspan(1);
        PPtrToObject(next);
        if (visited.insert(next).second) open.push_back(FindDependencies(next));
    }
}

void ResourceManager::AddAsset(std::string_view path, const Object& asset) {
    m_Container.emplace(ToLower(path), &asset);
}

void ResourceManager::AddDependencies(const Object& asset, std::vector<PPtr<Object>> needed) {
    m_DependentAssets.push_back({&asset, std::move(needed)});
    SortDependencies();
}
