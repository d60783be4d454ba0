#pragma once
#include <cstdint>
#include <string>
#include <vector>

class Object;

/// "ulmar default resources": the assets that come with every game. Each area has a function in this folder that makes
/// its own and adds them; DefaultResources.cpp lists those functions.
class DefaultResources {
public:
    /// Under its name in the built-in resource table: "Cube.fbx". What the table doesn't list is found by reference
    /// only, and a shader by the name that its text declares.
    void Add(Object& asset, std::string_view name);

    /// One that was added before; null, with a report, when there is none.
    template <class T> T* Find(std::string_view name) const { return static_cast<T*>(Find(T::kClassID, name)); }

    struct Row {
        Object* asset;
        std::string name;
    };
    const std::vector<Row>& GetRows() const { return m_Rows; }

private:
    Object* Find(int classID, std::string_view name) const;
    std::vector<Row> m_Rows;
};

struct DefaultResourcesFile {
    struct Entry {
        int32_t localID;
        std::string shaderName; // empty for other classes
    };
    std::vector<Entry> entries;
    std::vector<uint8_t> bytes;
};

/// Made once in a process, by an engine of its own: there must be a device, and no engine running.
const DefaultResourcesFile& GetDefaultResourcesFile();
