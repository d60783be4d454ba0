#pragma once
#include "Runtime/Objects/Object.h"
#include <string>

inline constexpr char kDefaultResourcesPath[] = "Library/ulmar default resources";     // as other files refer to it
int32_t FindDefaultResourceLocalID(std::string_view className, std::string_view name); // 0 when it isn't listed

/// The engine's own assets, found by class and name. They lie in a file that comes with the player, and each loads when
/// it is first used.
class BuiltinResourceTable {
public:
    void FillDefaultResources(); // once there are graphics; until then there are none
    /// Null for an unknown one; with a report when the file hasn't got it.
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
    std::vector<Entry> m_Entries; // by name, then by class
};
BuiltinResourceTable& GetBuiltinResourceTable();
