// The pages of Docs/ have tables of stored fields, whose names and defaults this test writes:
//     | field | SphereCollider | CapsuleCollider | meaning |
//     |---|---|---|---|
//     | `m_Radius` | 0.5 | 0.5 | in metres |
// Such a table has all fields of its classes. One that begins with "some fields" has those that the page chooses. The
// last column is the page's own.
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/StreamWriteTransfer.h"
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <map>
#include <sstream>

namespace {
struct Field {
    std::string name, value;
};

/// What SetFields can set, with the defaults as it takes them.
class FieldLister {
public:
    explicit FieldLister(Object& object) {
        TypeTree tree;
        GenerateTypeTreeOfObject(object, tree);
        WriteObjectToVector(object, m_Bytes);
        for (const auto& child : tree.children) List(*child, "");
    }
    std::vector<Field> fields;

private:
    static bool IsShort(const TypeTree& node) {
        constexpr size_t kMostNumbers = 5;
        return node.children.size() <= 1 || node.type.starts_with("PPtr<") || node.type == "AnimationCurve" ||
               (node.children.size() <= kMostNumbers &&
                std::ranges::all_of(node.children, [](const auto& child) { return child->children.empty(); }));
    }

    void List(const TypeTree& node, const std::string& parent) {
        const std::string path = parent + std::string(node.name);
        if (IsShort(node)) return void(fields.push_back({path, Read(node)}));
        for (const auto& child : node.children) List(*child, path + ".");
        SkipPadding(node);
    }

    std::string Read(const TypeTree& node) {
        std::string text;
        if (node.children.empty())
            text = ReadNumber(node);
        else if (node.isArray) {
            const auto count = Take<int32_t>();
            for (int32_t i = 0; i < count; ++i) Read(*node.children[1]);
            text = count ? "{…}" : "{}";
        } else {
            for (const auto& child : node.children) text += (text.empty() ? "" : ", ") + Read(*child);
            if (node.children.size() > 1) text = "{" + text + "}";
        }
        SkipPadding(node);
        const std::string type(node.type);
        if (type.starts_with("PPtr<")) return "no " + type.substr(5, type.size() - 6);
        return type == "AnimationCurve" ? "a curve" : type == "string" ? "a text" : text;
    }
    std::string ReadNumber(const TypeTree& node) {
        if (node.type == "float") {
            const auto value = Take<float>();
            return value == std::numeric_limits<float>::max() ? "inf" : (std::ostringstream() << value).str();
        }
        if (node.type == "bool") return Take<bool>() ? "true" : "false";
        int64_t number = 0;
        memcpy(&number, &m_Bytes[m_Position], size_t(node.byteSize));
        m_Position += size_t(node.byteSize);
        return std::to_string(node.byteSize == 4 ? int32_t(number) : number); // -1 stands for all bits of a mask
    }
    template <class T> T Take() {
        T value;
        memcpy(&value, &m_Bytes[m_Position], sizeof value);
        m_Position += sizeof value;
        return value;
    }
    void SkipPadding(const TypeTree& node) {
        if (node.metaFlags & kIsAligned) m_Position = (m_Position + 3) & ~size_t(3);
    }

    SerializedBytes m_Bytes;
    size_t m_Position = 0;
};

const std::vector<Field>& GetFields(const std::string& className) {
    static std::map<std::string, std::vector<Field>> known;
    std::vector<Field>& fields = known[className];
    if (!fields.empty()) return fields;
    const ClassID id = ClassRegistry::NameToClassID(className);
    if (id < 0) {
        ADD_FAILURE() << "There is no class " << className;
        return fields;
    }
    Object* object = CreateObjectAsleep(id);
    object->ResetToDefaults();
    fields = FieldLister(*object).fields;
    std::erase_if(fields, [](const Field& field) { return field.name == "m_GameObject" || field.name == "m_Enabled"; });
    return fields;
}

using Row = std::vector<std::string>;

Row SplitRow(const std::string& line) {
    Row cells;
    std::istringstream parts(line.substr(1));
    for (std::string cell; std::getline(parts, cell, '|');) {
        const size_t start = cell.find_first_not_of(' ');
        cells.push_back(start == cell.npos ? "" : cell.substr(start, cell.find_last_not_of(' ') + 1 - start));
    }
    return cells;
}

std::string WriteTable(const std::vector<std::string>& classes, const std::vector<std::string>& names,
                       const std::map<std::string, std::string>& meanings) {
    std::string table;
    const auto addCell = [&](const std::string& text) { table += text.empty() ? " |" : " " + text + " |"; };
    for (const std::string& name : names) {
        const auto find = [&](const std::string& className) {
            const auto& fields = GetFields(className);
            const auto field = std::ranges::find(fields, name, &Field::name);
            return field == fields.end() ? "" : field->value;
        };
        if (std::ranges::all_of(classes, &std::string::empty, find)) continue; // a field that has gone
        table += "|";
        addCell("`" + name + "`");
        for (const std::string& className : classes) addCell(find(className));
        const auto meaning = meanings.find(name);
        addCell(meaning == meanings.end() ? "?" : meaning->second);
        table += "\n";
    }
    return table;
}

std::string WriteTablesAnew(std::istream& page) {
    std::string text;
    for (std::string line; std::getline(page, line);) {
        text += line + "\n";
        const bool hasAll = line.starts_with("| field | ");
        if (!hasAll && !line.starts_with("| some fields | ")) continue;
        Row classes = SplitRow(line);
        classes.erase(classes.begin());
        classes.pop_back();

        std::getline(page, line);
        text += line + "\n";
        std::vector<std::string> names;
        std::map<std::string, std::string> meanings;
        while (std::getline(page, line) && line.starts_with("| `")) {
            const Row row = SplitRow(line);
            names.push_back(row[0].substr(1, row[0].size() - 2));
            meanings[names.back()] = row.back();
        }
        if (hasAll) {
            names.clear();
            for (const std::string& className : classes)
                for (const Field& field : GetFields(className))
                    if (!std::ranges::count(names, field.name)) names.push_back(field.name);
        }
        text += WriteTable(classes, names, meanings) + line + (page ? "\n" : "");
    }
    return text;
}
} // namespace

TEST(Docs, HaveTheFieldsOfTheEngineAndTheirDefaults) {
    const ObjectModel model(GetPlayerAreas(), ObjectModel::kWithoutInitCallbacks);
    for (const auto& entry : std::filesystem::directory_iterator("Docs")) {
        if (entry.path().extension() != ".md") continue;
        std::ifstream file(entry.path());
        const std::string page{std::istreambuf_iterator<char>(file), {}};
        std::istringstream lines(page);
        const std::string expected = WriteTablesAnew(lines);
        if (page == expected) continue;
        if (getenv("KEEP_TABLES"))
            std::ofstream(entry.path()) << expected;
        else
            ADD_FAILURE() << entry.path()
                          << " has other fields or defaults than the engine. To write its tables anew:\n"
                          << "    KEEP_TABLES=1 ./test release Bindings --gtest_filter='Docs*'\n"
                          << "Then say what a new field means, in place of its question mark.";
    }
}
