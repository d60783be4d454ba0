#pragma once
#include "Runtime/Objects/Object.h"
#include <string>

/// The path by which other files refer to the file of built-in resources.
inline constexpr char kDefaultResourcesPath[] = "Library/ulmar default resources";
int32_t FindDefaultResourceLocalID(std::string_view className, std::string_view name); // 0 if unknown

/// Finds the engine's own assets by class and name. They lie in a file that comes with the player, and each loads on
/// its first use.
class BuiltinResourceTable {
public:
    void FillDefaultResources(); // called once graphics have started; the table is empty before
    /// Null for an unknown name. Also null, with a report, if the file lacks the asset.
    Object* GetResource(ClassID classID, std::string_view name) const;
    template <class T> T* GetResource(std::string_view name) const {
        return static_cast<T*>(GetResource(T::kClassID, name));
    }
    void Clear() { m_Entries.clear(); }

private:
    struct Entry {
        std::string_view name;
        ClassID classID;
        InstanceID instanceID;
    };
    void RegisterResource(int32_t localID, const char* name, const char* className);
    std::vector<Entry> m_Entries; // sorted by name, then by class
};
BuiltinResourceTable& GetBuiltinResourceTable();
