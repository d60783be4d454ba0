/*
 * Sets serialized fields of an engine object by rewriting its bytes. SetFields makes one type tree
 * and one buffer and sends each field through ReplaceField, where a FieldReplacer walks the whole
 * tree and puts out a new buffer. If the value fits, that buffer becomes the input for the next
 * field; if not, it is dropped and the reason reported. The object itself is changed once, after
 * the last field.
 */
#include "Packer/StoredFields.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/StreamReadTransfer.h"
#include "Runtime/Transfer/StreamWriteTransfer.h"
#include <cassert>
#include <cstring>

// The object is written to memory, copied along its type tree with one field replaced, and read back.

namespace {
// Rounds up to a multiple of four: 5 becomes 8, and 8 stays 8.
size_t AlignTo4(size_t offset) { return (offset + 3) & ~size_t(3); }

/// An array's first child is its count.
const TypeTree& GetElement(const TypeTree& array) { return *array.children[1]; }

std::string ListChildren(const TypeTree& node) {
    std::string names;
    for (const auto& child : node.children) names += (names.empty() ? "" : ", ") + std::string(child->name);
    return names;
}

/// Before the name of the class that a script's field refers to.
constexpr char kScriptClassMark = '$';

/// "Sprite" for "PPtr<Sprite>"; empty for what is no reference.
std::string_view GetReferencedClass(const TypeTree& node) {
    constexpr std::string_view kOpening = "PPtr<";
    const std::string_view type = node.type;
    // The last - 1 drops the closing bracket: 12 characters of "PPtr<Sprite>" less 5 and 1 leave
    // the 6 of "Sprite".
    return type.starts_with(kOpening) ? type.substr(kOpening.size(), type.size() - kOpening.size() - 1) : "";
}

/// False for an object of another class, which the player would read as null.
bool CanReferTo(const TypeTree& reference, PackedObject packed) {
    const std::string_view wanted = GetReferencedClass(reference);
    Object* object = PPtrToObject(packed.instanceID);
    // An ID without an object is accepted, so that a reference can be cleared.
    if (!object) return true;
    if (!wanted.starts_with(kScriptClassMark))
        return ClassRegistry::IsDerivedFrom(object->GetClassID(), ClassRegistry::NameToClassID(wanted));
    // Marked names are compared with the object's script type and then with its bases in turn. The
    // walk ends at null when none of them matches.
    const Script::Type* type = &Wrap<UlmarEngine::Object>(object)->GetType();
    while (type && type->ShortName() != wanted.substr(1)) type = type->base;
    return type;
}

/// Tells an author what the field could have been set to.
std::string DescribeExpected(const TypeTree& node) {
    if (node.isArray) return "an array takes a list in braces";
    const std::string taker = std::string(node.name) + " takes a ";
    // The bool below serves as an offset: it is 1 for "$Door", which drops the mark, and 0 for an
    // engine class.
    if (const std::string_view referred = GetReferencedClass(node); !referred.empty())
        return taker + "reference to a " + std::string(referred.substr(referred.starts_with(kScriptClassMark)));
    return taker + std::string(node.type) + (node.children.empty() ? "" : " {" + ListChildren(node) + "}");
}

// Walks the old bytes and the type tree in step. m_Position runs through the source while result
// grows, and the two drift apart once the new value has another length than the old one. Each is
// therefore aligned by itself, and old padding is skipped rather than copied.
class FieldReplacer {
public:
    FieldReplacer(const SerializedBytes& source, const TypeTree& field, const FieldValue& value)
        : m_Source(source),
          m_Field(field),
          m_Value(value) {}

    void Copy(const TypeTree& node) {
        const size_t start = result.size();
        if (node.isArray) {
            int32_t count;
            // The count is read ahead of the position, because it steers the loop and has to be
            // copied as well.
            memcpy(&count, &m_Source[m_Position], sizeof count);
            CopyBytes(sizeof count);
            for (int32_t i = 0; i < count; ++i) Copy(GetElement(node));
        } else if (node.children.empty())
            CopyBytes(size_t(node.byteSize));
        else
            for (const auto& child : node.children) Copy(*child);
        if (IsFollowedByPadding(node)) m_Position = AlignTo4(m_Position);

        // The old value is copied and then cut off again, since only walking through it tells
        // where it ends in the source. Nodes are compared by address, so the field must come from
        // the very tree that is being walked.
        if (&node == &m_Field) {
            result.resize(start);
            Write(node, m_Value);
        }
        // Adds nothing after a replacement, which Write has padded already.
        Pad(node);
    }

    SerializedBytes result;
    // Writing goes on after a mistake and a later one overwrites the text, so result is of use
    // only while this is empty.
    std::string error;

private:
    static bool IsFollowedByPadding(const TypeTree& node) { return node.metaFlags & kIsAligned; }
    void Pad(const TypeTree& node) {
        if (IsFollowedByPadding(node)) result.resize(AlignTo4(result.size()), 0);
    }
    void Append(const void* bytes, size_t size) {
        result.insert(result.end(), static_cast<const uint8_t*>(bytes), static_cast<const uint8_t*>(bytes) + size);
    }
    template <class T> void Append(T value) { Append(&value, sizeof value); }
    void CopyBytes(size_t size) {
        assert(m_Position + size <= m_Source.size() && "The type tree must describe the object's bytes.");
        Append(m_Source.data() + m_Position, size);
        m_Position += size;
    }

    void WriteNumber(const TypeTree& leaf, double number) {
        if (leaf.type == "float") return Append(float(number));
        if (leaf.type == "double") return Append(number);
        const auto integer = int64_t(number);
        // 2.5 becomes 2, which differs from the original and is reported, while 2.0 passes.
        if (double(integer) != number) error = std::string(leaf.name) + " takes a whole number";
        // Two's complement allows the cut for negative numbers too: the low one, two or four bytes
        // of -1 are still -1.
        Append(&integer, size_t(leaf.byteSize)); // the low bytes, as files are little-endian
    }

    void Write(const TypeTree& node, const FieldValue& field) {
        const auto* number = std::get_if<double>(&field.value);
        const auto* text = std::get_if<std::string>(&field.value);
        const auto* object = std::get_if<PackedObject>(&field.value);
        const auto* list = std::get_if<FieldValue::List>(&field.value);
        const bool isReference = !GetReferencedClass(node).empty();
        // A node with one child stands for that child, so a plain value passes straight through. A
        // list passes only to an array; for a structure with a single field, {5} is matched by
        // position further down.
        const bool isWrapper = node.children.size() == 1 && (node.children[0]->isArray || !list);

        if (isReference && object && CanReferTo(node, *object)) {
            Append(object->instanceID);
            Append(int32_t(0));
        } else if (isWrapper) // containers, strings and bit fields
            Write(*node.children[0], field);
        else if (node.children.empty() && number)
            WriteNumber(node, *number);
        else if (node.isArray && text && GetElement(node).byteSize == 1) {
            // Text is stored as its length and its bytes without a terminator: "Door" gives the
            // count 4 and four characters. Any padding comes from the end of this call or of the
            // wrapping node's.
            Append(int32_t(text->size()));
            Append(text->data(), text->size());
        } else if (node.isArray && list) {
            Append(int32_t(list->size()));
            for (const FieldValue& element : *list) Write(GetElement(node), element);
        } else if (!isReference && list && !list->empty() && list->size() == node.children.size())
            for (size_t i = 0; i < list->size(); ++i) Write(*node.children[i], (*list)[i]);
        else
            error = DescribeExpected(node);
        Pad(node);
    }

    const SerializedBytes& m_Source;
    const TypeTree& m_Field;
    const FieldValue& m_Value;
    size_t m_Position = 0;
};

/// Returns why the field can't be set, or an empty text if it is set.
std::string ReplaceField(SerializedBytes& bytes, TypeTree& tree, const StoredField& field) {
    const TypeTree* node = tree.FindNodeByPath(field.path);
    if (!node) {
        // For "m_Limits.mid" the report lists the children of m_Limits. Without a dot, or with an
        // unknown parent, it lists the object's own fields.
        const size_t dot = field.path.rfind('.');
        const TypeTree* parent = dot == field.path.npos ? nullptr : tree.FindNodeByPath(field.path.substr(0, dot));
        return "there is no such field among " + ListChildren(parent ? *parent : tree);
    }
    FieldReplacer replacer(bytes, *node, field.value);
    replacer.Copy(tree);
    if (replacer.error.empty()) bytes = std::move(replacer.result);
    return replacer.error;
}
} // namespace

void SetFields(PackedObject packed, const StoredFields& fields) {
    // The report below relies on there being a first field.
    if (fields.empty()) return;
    Object* object = PPtrToObject(packed.instanceID);
    if (!object) return ReportError("\"%s\" can't be set: the object is null.", fields[0].path.c_str());

    // One tree serves all the fields: a new value may change the length of the bytes but not the
    // structure they follow.
    TypeTree tree;
    GenerateTypeTreeOfObject(*object, tree);
    SerializedBytes bytes;
    WriteObjectToVector(*object, bytes);
    for (const StoredField& field : fields)
        if (const std::string error = ReplaceField(bytes, tree, field); !error.empty())
            ReportErrorAbout(packed.instanceID, "\"%s\" of the %s '%s' can't be set: %s.", field.path.c_str(),
                             object->GetClassName(), object->GetName(), error.c_str());
    // Rejected fields still have their old bytes here, so reading everything back leaves them
    // unchanged.
    ReadObjectFromVector(*object, bytes);
    // The values went past the object's setters, so it gets to check them now.
    object->CheckConsistency();
}
