/*
 * Keeps one description per script type in a registry for the whole process and answers questions
 * about types. PrepareType describes a type on its first use; this leads to the types it refers
 * to, and the pointers to all of them are published when the outermost call ends. Find and GetType
 * look types up by name and by object, under the registry's lock. Member search, assignability and
 * overload resolution take no lock: they read the descriptions and follow base, element and
 * interfaces.
 */
#include "ScriptCore/Type.h"

#include <cassert>
#include <mutex>
#include <typeindex>
#include <unordered_map>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Number.h"
#include "ScriptCore/TypeList.h"

namespace Script {

// --- all types
namespace {
// The lock guards all other fields. It is recursive because describing a type calls PrepareType
// again for the types it refers to; depth counts these nested calls.
struct Registry {
    std::recursive_mutex lock;
    std::unordered_map<std::type_index, Type*> byID;
    // The keys point into Type::name, so a registered name must not change and a Type must stay
    // where it is.
    std::unordered_map<std::string_view, const Type*> byName;
    // Types refer to each other, so they are published to other threads only when all of them are described.
    std::vector<std::pair<std::atomic<const Type*>*, Type*>> underway;
    std::vector<void (*)()> staticResets;
    int depth = 0;
    std::string nameTaken;
};
Registry& AllTypes() {
    // Never deleted, so references to types stay valid until the process ends, even while static
    // objects are destroyed.
    static auto* const registry = new Registry;
    return *registry;
}

constexpr Storage BytesOf(size_t size) { return {size, {}, {}, {}, {}, {}, {}}; }

struct BuiltIn {
    const std::type_info& id;
    TypeKind kind;
    const char* name;
    Storage storage;
};
constinit const BuiltIn kBuiltIns[] = {
    {typeid(void), TypeKind::Void, "System.Void", BytesOf(0)},
    {typeid(bool), TypeKind::Boolean, "System.Boolean", BytesOf(1)},
    {typeid(char16_t), TypeKind::Char, "System.Char", BytesOf(2)},
    {typeid(int8_t), TypeKind::SByte, "System.SByte", BytesOf(1)},
    {typeid(uint8_t), TypeKind::Byte, "System.Byte", BytesOf(1)},
    {typeid(int16_t), TypeKind::Int16, "System.Int16", BytesOf(2)},
    {typeid(uint16_t), TypeKind::UInt16, "System.UInt16", BytesOf(2)},
    {typeid(int32_t), TypeKind::Int32, "System.Int32", BytesOf(4)},
    {typeid(uint32_t), TypeKind::UInt32, "System.UInt32", BytesOf(4)},
    {typeid(int64_t), TypeKind::Int64, "System.Int64", BytesOf(8)},
    {typeid(uint64_t), TypeKind::UInt64, "System.UInt64", BytesOf(8)},
    {typeid(float), TypeKind::Single, "System.Single", BytesOf(4)},
    {typeid(double), TypeKind::Double, "System.Double", BytesOf(8)},
    {typeid(String), TypeKind::String, "System.String", Inside::StorageOf<String>()},
    {typeid(ScriptObject), TypeKind::Class, "System.Object", BytesOf(sizeof(ScriptObject))},
    {typeid(AnyRef), TypeKind::Class, "", Inside::StorageOf<AnyRef>()},
    {typeid(Value), TypeKind::Object, "", Inside::StorageOf<Value>()},
    {typeid(const Type*), TypeKind::Struct, "System.Type", BytesOf(sizeof(void*))},
};
void DescribeBuiltIn(Type& type) {
    for (auto& known : kBuiltIns) {
        if (known.id != *type.id) continue;
        type.kind = known.kind;
        // The empty names in the table stay out of byName. NameByElement later calls AnyRef
        // "System.Object" after its element, which would otherwise clash with ScriptObject's own
        // entry.
        type.name = known.name;
        type.storage = &known.storage;
    }
    assert(type.storage && "a built-in type needs a line in kBuiltIns");
    if (type.kind == TypeKind::String) type.held = Type::HeldText;
    if (*type.id == typeid(AnyRef)) type.held = Type::HeldReference;
    if (*type.id == typeid(AnyRef)) type.element = &TypeOf<ScriptObject>();
}

void NameByElement(Type& type) {
    if (!type.element || !type.name.empty()) return;
    // The element must have its name first: an array of arrays of int32_t needs "System.Int32[]"
    // to become "System.Int32[][]".
    NameByElement(const_cast<Type&>(*type.element));
    const std::string& element = type.element->name;
    if (type.kind == TypeKind::Array)
        type.name = element + "[]";
    else if (type.kind == TypeKind::List)
        type.name = "System.Collections.Generic.List`1[" + element + "]";
    else
        type.name = element;
}
} // namespace

const Type& Inside::PrepareType(std::atomic<const Type*>& known, const std::type_info& id, void (*describe)(Type&)) {
    Registry& all = AllTypes();
    std::lock_guard lock(all.lock);
    Type* type = all.byID[id];
    ++all.depth;
    if (!type) {
        // Entered before it is described, so that a type which refers back to itself finds this
        // record instead of being described without end.
        all.byID[id] = type = new Type;
        type->id = &id;
        (describe ? describe : DescribeBuiltIn)(*type);
        // Types described on the way have already added theirs, so they come earlier in the list
        // and are reset later.
        if (type->resetStatics) all.staticResets.push_back(type->resetStatics);
        // The first type keeps a name that is used twice. The error waits until the outermost call
        // has published its types, and is thrown once.
        if (!type->name.empty() && !all.byName.emplace(type->name, type).second) all.nameTaken = type->name;
    }
    all.underway.push_back({&known, type});
    if (--all.depth == 0) {
        for (auto& [variable, described] : all.underway) {
            NameByElement(*described);
            variable->store(described, std::memory_order_release);
        }
        all.underway.clear();
        if (!all.nameTaken.empty())
            throw Exception("Two script types are called '" + std::exchange(all.nameTaken, {}) + "'.");
    }
    return *type;
}

void ResetAllStatics() {
    Registry& all = AllTypes();
    std::lock_guard lock(all.lock);
    for (size_t i = all.staticResets.size(); i--;) all.staticResets[i](); // by index: one may describe more types
}

std::vector<const Type*> GetAllTypes() {
    Registry& all = AllTypes();
    std::lock_guard lock(all.lock);
    std::vector<const Type*> types;
    for (const auto& [id, type] : all.byID) types.push_back(type);
    return types;
}

const Type* Type::Find(std::string_view fullName) {
    // Commas inside the brackets belong to the name, so the search starts at the last "]":
    // "A`2[B,C], D" becomes "A`2[B,C]".
    size_t end = fullName.rfind(']');
    end = fullName.find(',', end == fullName.npos ? 0 : end);
    Registry& all = AllTypes();
    std::lock_guard lock(all.lock);
    auto found = all.byName.find(fullName.substr(0, end));
    return found == all.byName.end() ? nullptr : found->second;
}

const Type& ScriptObject::GetType() const {
    const std::type_info& id = typeid(*this);
    static std::atomic<const Type*> recent[1024]; // a direct-mapped cache in front of the locked registry
    // Classes whose type_info addresses fall on the same place overwrite each other's entry, hence
    // the comparison of ids before use.
    auto& place = recent[(reinterpret_cast<uintptr_t>(&id) >> 4) % std::size(recent)];
    if (const Type* type = place.load(std::memory_order_acquire); type && *type->id == id) return *type;
    Registry& all = AllTypes();
    std::lock_guard lock(all.lock);
    auto found = all.byID.find(id);
    if (found == all.byID.end())
        throw Exception("RegisterTypes was not called for the script class " + Demangled(id.name()) + ".");
    // The lock is recursive, so this thread may be here in the middle of a description. An
    // unfinished type must not reach the cache, which other threads read without the lock.
    if (!all.depth) place.store(found->second, std::memory_order_release);
    return *found->second;
}

// --- what a type answers
static size_t NameStart(std::string_view name) {
    size_t end = name.find('[');
    if (end != name.npos && end + 1 < name.size() && name[end + 1] == ']') end = name.npos; // the [] of an array
    // Stops at the bracket, so dots in a list's element don't count:
    // "System.Collections.Generic.List`1[System.String]" gives "List`1[System.String]". Without a
    // dot, npos + 1 wraps to 0, the start of the whole name.
    return name.find_last_of(".+", end) + 1;
}
std::string_view Type::ShortName() const { return std::string_view(name).substr(NameStart(name)); }
std::string_view Type::Namespace() const {
    std::string_view full = std::string_view(name).substr(0, name.find_first_of("+["));
    size_t dot = full.rfind('.');
    return dot == full.npos ? "" : full.substr(0, dot);
}

bool Type::IsAssignableFrom(const Type& other) const {
    if (kind == TypeKind::Object) return true;
    // A Class with an element is a Ref, so here and in the next line both sides are reduced to the
    // class they refer to. Lists and arrays also have elements but are compared as they are.
    if (kind == TypeKind::Class && element) return element->IsAssignableFrom(other);
    if (other.kind == TypeKind::Class && other.element) return IsAssignableFrom(*other.element);
    for (auto* type = &other; type; type = type->base) {
        if (type == this) return true;
        for (auto* interface : type->interfaces)
            if (IsAssignableFrom(*interface)) return true;
    }
    return false;
}

template <class M>
static const M* FindMember(const Type* type, const std::vector<M> Type::*members, std::string_view name) {
    for (; type; type = type->base)
        for (auto& member : type->*members)
            if (member.name == name) return &member;
    return nullptr;
}
const Field* Type::FindField(std::string_view wanted) const { return FindMember(this, &Type::fields, wanted); }
const Property* Type::FindProperty(std::string_view wanted) const {
    return FindMember(this, &Type::properties, wanted);
}
const Method* Type::FindMethod(std::string_view wanted) const { return FindMember(this, &Type::methods, wanted); }
const Method* Type::FindMethod(AnyMethod wanted) const {
    for (auto* type = this; type; type = type->base)
        for (auto& found : type->methods)
            if (found.method == wanted) return &found;
    return nullptr;
}
const Method* Type::FindOnlyMethod(std::string_view wanted) const {
    for (auto* type = this; type; type = type->base) {
        const Method* only = nullptr;
        int count = 0;
        for (auto& found : type->methods)
            if (found.name == wanted && !found.function) {
                only = &found;
                ++count;
            }
        if (count == 1) return only;
    }
    return nullptr;
}

/// Whether one kind of number can hold every number of the other, rounding aside.
static bool IsWidening(TypeKind from, TypeKind to) {
    // By the numbers of TypeKind: from SByte on, each size has a signed kind and then an unsigned one.
    auto isNumber = [](TypeKind kind) { return kind >= TypeKind::Char && kind <= TypeKind::Double; };
    auto isReal = [](TypeKind kind) { return kind >= TypeKind::Single; };
    auto isUnsigned = [](TypeKind kind) { return kind == TypeKind::Char || int(kind) % 2 == 1; };
    // Each pair of kinds doubles the size: Int32 is 8 and SByte is 4, so 1 << (8 - 4) / 2 gives 4
    // bytes.
    auto size = [](TypeKind kind) { return kind == TypeKind::Char ? 2 : 1 << (int(kind) - int(TypeKind::SByte)) / 2; };
    if (!isNumber(from) || !isNumber(to)) return false;
    if (isReal(from) || isReal(to)) return isReal(to) && (!isReal(from) || from < to);
    if (!isUnsigned(from)) return !isUnsigned(to) && size(from) < size(to);
    // An unsigned number needs more bytes to fit a signed type, so Byte goes to Int16 but not to
    // SByte. Char and UInt16 have the same range and convert both ways.
    return size(from) < size(to) || (isUnsigned(to) && size(from) == 2 && size(to) == 2);
}
bool Type::Takes(const Type& argument) const {
    // An enum parameter takes only its own type, but an enum argument passes as a number of its
    // kind.
    return IsAssignableFrom(argument) || (!isEnum && (kind == argument.kind || IsWidening(argument.kind, kind)) &&
                                          kind >= TypeKind::Boolean && kind <= TypeKind::Double);
}

const Method* Type::FindMethod(std::string_view wanted, std::span<const Type* const> arguments, bool* ambiguous) const {
    const Method* best = nullptr;
    bool isTie = false;
    // A method replaces the best so far if at least one of its parameters is narrower and none is
    // wider. For a Byte, F(Int32) beats F(Int64), as Int64 takes Int32. For two Int32, F(Int32,
    // Int64) and F(Int64, Int32) are each better once, which is a tie.
    auto consider = [&](const Method& method) {
        if (method.name != wanted || method.function || method.parameters.size() != arguments.size()) return;
        bool isBetter = false, isWorse = false, isSame = true;
        for (size_t i = 0; i < arguments.size(); ++i) {
            const Type& parameter = *method.parameters[i].type;
            if (!parameter.Takes(*arguments[i])) return;
            if (!best || &parameter == best->parameters[i].type) continue;
            isSame = false;
            isBetter |= best->parameters[i].type->Takes(parameter);
            isWorse |= parameter.Takes(*best->parameters[i].type);
        }
        if (!best || (isBetter && !isWorse)) {
            best = &method;
            isTie = false;
        } else if (!isSame && isBetter == isWorse) // a method with the same parameters is hidden by the derived class's
            isTie = true;
    };
    for (auto* type = this; type; type = type->base)
        for (auto& method : type->methods) consider(method);
    // This tells a tie from no match, as both return null.
    if (ambiguous) *ambiguous = isTie;
    return isTie ? nullptr : best;
}

Ref<ScriptObject> New(const Type& type) {
    const Type& made = type.element ? *type.element : type;
    Ref<ScriptObject> object = made.create ? made.create() : nullptr;
    if (object) object.Record()->counted = true;
    return object;
}

String Type::EnumName(int64_t value) const {
    // When names share a value, the first one in the list wins.
    for (auto& [text, number] : enumValues)
        if (number == value) return text;
    return Script::ToString(value);
}

} // namespace Script
