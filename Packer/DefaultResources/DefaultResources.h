#pragma once
#include <cstdint>
#include <string>
#include <vector>

class Object;

/// "ulmar default resources": the assets that come with every game. Each area has a function in this folder that makes
/// its own and adds them; DefaultResources.cpp lists those functions.
class DefaultResources {
public:
    /// Adds an asset by its name in the built-in resource table, such as "Cube.fbx". Assets that the table doesn't list
    /// can only be referred to; shaders are found by the name that their text declares.
    void Add(Object& asset, std::string_view name);

    /// An asset that was added before; null, with a report, when there is none.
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

/// Made on the first call, by an engine that is started for it: there must be a device, and no running engine.
const DefaultResourcesFile& GetDefaultResourcesFile();
