#include <cmath>
#include <cstring>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <mutex>
#include <typeindex>
#include <unordered_map>

#include "ScriptCore/Coroutine.h"
#include "ScriptCore/Delegate.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/Native.h"
#include "ScriptCore/Type.h"

namespace Script {

// --- references
void ObjectRecord::Release() {
    int left = references.fetch_sub(1, std::memory_order_acq_rel) - 1;
    if (left == 1 && counted) {
        counted = false;
        delete object;
    } else if (left == 0) {
        delete this;
    }
}
ScriptObject::~ScriptObject() {
    if (!m_Record) return;
    m_Record->object = nullptr;
    m_Record->alive = false;
    m_Record->Release();
}
void* ScriptObject::operator new(size_t size) {
    void* memory = std::calloc(1, size);
    if (!memory) throw std::bad_alloc();
    return memory;
}
void ScriptObject::operator delete(void* memory) { std::free(memory); }
ObjectRecord& ScriptObject::Record() const {
    if (!m_Record) m_Record = new ObjectRecord{const_cast<ScriptObject*>(this)};
    return *m_Record;
}
int32_t ScriptObject::GetHashCode() const { return int32_t(reinterpret_cast<intptr_t>(this) >> 4); }
String ScriptObject::ToString() const { return std::string_view(GetType().name); }

AnyRef::AnyRef(int32_t instanceID, const Type& type) {
    if (!instanceID) return;
    m_Record = new ObjectRecord{nullptr};
    m_Record->instanceID = instanceID;
    m_Record->type = &type;
    m_Record->alive = false;
    m_Record->pending = true;
}
bool AnyRef::Find() const {
    ScriptObject* object = ObjectRecord::find ? ObjectRecord::find(m_Record->instanceID) : nullptr;
    if (!object || !m_Record->type->IsAssignableFrom(object->GetType())) return false;
    *const_cast<AnyRef*>(this) = AnyRef(object);
    return true;
}
ScriptObject* AnyRef::FindOrThrow() const {
    if (m_Record && m_Record->pending && Find()) return m_Record->object;
    throw NullReferenceException();
}
int ThrowIndexOutOfRange() { throw IndexOutOfRangeException(); }
void* Value::Data(const Type& to) const {
    if (m_Type == &to) return m_Data.get();
    throw InvalidCastException(std::string_view((m_Type ? m_Type->name : "null") + " is no " + to.name));
}
Exception::Exception(String message, std::exception_ptr inner)
    : message(message),
      inner(inner),
      text(message.Utf8()),
      m_Depth(backtrace(m_Frames, 32)) {}
std::string Exception::StackTrace() const {
    std::string trace;
    for (int i = 0; i < m_Depth; ++i) {
        Dl_info info;
        if (!dladdr(m_Frames[i], &info) || !info.dli_sname) continue;
        int status;
        char* name = abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status);
        if (name && std::strncmp(name, "Script::", 8) && std::strncmp(name, "void Script::", 13))
            trace += std::string(name) + "\n";
        std::free(name);
    }
    return trace;
}
void AnyNative::ThrowMissing() const { throw Exception(std::string_view(std::string("the engine has no ") + name)); }

// --- text (well-formed UTF-8 only: enough for a sketch)
static std::u16string ToUtf16(std::string_view s) {
    std::u16string out;
    for (size_t i = 0; i < s.size();) {
        unsigned char c = s[i];
        int n = c < 0x80 ? 1 : c < 0xE0 ? 2 : c < 0xF0 ? 3 : 4;
        char32_t p = n == 1 ? c : c & (0x7F >> n);
        for (int k = 1; k < n && i + k < s.size(); ++k) p = p << 6 | (s[i + k] & 0x3F);
        i += n;
        if (p >= 0x10000) {
            out += char16_t(0xD7C0 + (p >> 10));
            out += char16_t(0xDC00 | (p & 0x3FF));
        } else
            out += char16_t(p);
    }
    return out;
}
String::String(const char* utf8) {
    if (utf8) *this = String(std::string_view(utf8));
}
String::String(std::string_view utf8) : String(ToUtf16(utf8)) {}
const std::u16string& String::Text() const {
    if (!m_Text) AnyRef().Object();
    return *m_Text;
}
char16_t String::operator[](int index) const {
    if (unsigned(index) >= Text().size()) ThrowIndexOutOfRange();
    return (*m_Text)[index];
}
String String::Substring(int start, int length) const {
    if (start < 0 || start > Length() || length > Length() - start) ThrowIndexOutOfRange();
    return String(Text().substr(start, length < 0 ? std::u16string::npos : length));
}
std::string String::Utf8() const {
    std::string out;
    auto v = View();
    for (size_t i = 0; i < v.size(); ++i) {
        char32_t p = v[i];
        if (p >= 0xD800 && p < 0xDC00 && i + 1 < v.size()) p = 0x10000 + ((p - 0xD800) << 10) + (v[++i] - 0xDC00);
        if (p < 0x80)
            out += char(p);
        else if (p < 0x800) {
            out += char(0xC0 | p >> 6);
            out += char(0x80 | (p & 63));
        } else if (p < 0x10000) {
            out += char(0xE0 | p >> 12);
            out += char(0x80 | (p >> 6 & 63));
            out += char(0x80 | (p & 63));
        } else {
            out += char(0xF0 | p >> 18);
            out += char(0x80 | (p >> 12 & 63));
            out += char(0x80 | (p >> 6 & 63));
            out += char(0x80 | (p & 63));
        }
    }
    return out;
}
bool String::operator==(const char* utf8) const {
    if (!utf8 || !m_Text) return !utf8 && !m_Text;
    auto v = View();
    size_t i = 0;
    for (; i < v.size() && utf8[i] && static_cast<unsigned char>(utf8[i]) < 0x80; ++i)
        if (v[i] != char16_t(utf8[i])) return false;
    return i == v.size() && !utf8[i] ? true : static_cast<unsigned char>(utf8[i]) >= 0x80 && v == ToUtf16(utf8);
}
String operator+(const String& a, const String& b) { return String(std::u16string(a.View()).append(b.View())); }

// --- types
static std::recursive_mutex typeLock;
static std::unordered_map<std::type_index, const Type*>& ByID() {
    static auto* m = new std::unordered_map<std::type_index, const Type*>;
    return *m;
}
static std::unordered_map<std::string_view, const Type*>& ByName() {
    static auto* m = new std::unordered_map<std::string_view, const Type*>;
    return *m;
}

void PrepareType(Type& type, const std::type_info& id, std::atomic<bool>& ready, void (*describe)(Type&)) {
    std::lock_guard lock(typeLock);
    static std::vector<std::atomic<bool>*> underway; // ready for others only when all that they refer to is
    static int depth = 0;
    if (ready || std::find(underway.begin(), underway.end(), &ready) != underway.end()) return;
    underway.push_back(&ready);
    ++depth;
    describe(type);
    static const char* const names[] = {"",
                                        "System.Void",
                                        "System.Boolean",
                                        "System.Char",
                                        "System.SByte",
                                        "System.Byte",
                                        "System.Int16",
                                        "System.UInt16",
                                        "System.Int32",
                                        "System.UInt32",
                                        "System.Int64",
                                        "System.UInt64",
                                        "System.Single",
                                        "System.Double",
                                        "System.String"};
    if (type.name.empty()) {
        if (type.kind <= TypeKind::String && !type.isEnum)
            type.name = names[int(type.kind)];
        else if (type.kind == TypeKind::Array)
            type.name = type.element->name + "[]";
        else if (type.kind == TypeKind::List)
            type.name = "System.Collections.Generic.List`1[" + type.element->name + "]";
        else if (type.kind == TypeKind::Class && type.element)
            type.name = type.element->name;
    }
    ByID()[id] = &type;
    if (!type.name.empty() && !type.element) ByName().emplace(type.name, &type);
    if (--depth == 0) {
        for (auto* r : underway) r->store(true, std::memory_order_release);
        underway.clear();
    }
}
const Type* Type::Find(std::string_view name) {
    std::lock_guard lock(typeLock);
    auto found = ByName().find(name);
    return found == ByName().end() ? nullptr : found->second;
}
const Type& ScriptObject::GetType() const {
    std::lock_guard lock(typeLock);
    auto found = ByID().find(typeid(*this));
    if (found == ByID().end()) throw Exception("a script class was not registered");
    return *found->second;
}
bool Type::IsAssignableFrom(const Type& other) const {
    for (auto* t = &other; t; t = t->base) {
        if (t == this) return true;
        for (auto* i : t->interfaces)
            if (IsAssignableFrom(*i)) return true;
    }
    return false;
}
const Method* Type::FindMethod(std::string_view wanted) const {
    for (auto* t = this; t; t = t->base)
        for (auto& m : t->methods)
            if (m.name == wanted) return &m;
    return nullptr;
}
const Method* Type::FindMethod(AnyMethod wanted) const {
    for (auto* t = this; t; t = t->base)
        for (auto& m : t->methods)
            if (m.method == wanted) return &m;
    return nullptr;
}
const Method* Type::FindOnlyMethod(std::string_view wanted) const {
    for (auto* t = this; t; t = t->base) {
        const Method* found = nullptr;
        int count = 0;
        for (auto& m : t->methods)
            if (m.name == wanted) {
                found = &m;
                ++count;
            }
        if (count == 1) return found;
    }
    return nullptr;
}

// --- values
const Type* Value::GetType() const {
    auto* object = Is<AnyRef>() ? Get<AnyRef>().Record()->object : nullptr;
    return object ? &object->GetType() : m_Type;
}

static double Number(TypeKind kind, const void* p) {
    switch (kind) {
    case TypeKind::SByte: return *static_cast<const int8_t*>(p);
    case TypeKind::Byte: return *static_cast<const uint8_t*>(p);
    case TypeKind::Int16: return *static_cast<const int16_t*>(p);
    case TypeKind::UInt16:
    case TypeKind::Char: return *static_cast<const uint16_t*>(p);
    case TypeKind::Int32: return *static_cast<const int32_t*>(p);
    case TypeKind::UInt32: return *static_cast<const uint32_t*>(p);
    case TypeKind::Single: return *static_cast<const float*>(p);
    case TypeKind::Double: return *static_cast<const double*>(p);
    default: return NAN;
    }
}
bool Value::ConvertTo(const Type& to, bool anyNumber) {
    if (m_Type == &to) return true;
    if (!m_Type) {
        if (to.storage->box) *this = to.storage->box(nullptr);
        return to.storage->box != nullptr;
    }
    if (to.kind == TypeKind::Class) {
        if (!Is<AnyRef>() || !to.element) return false;
        auto* object = Get<AnyRef>().Record()->object;
        return !object || to.element->IsAssignableFrom(object->GetType());
    }
    if (to.isEnum) return false;
    double n = Number(m_Type->kind, Data());
    if (std::isnan(n) || (!anyNumber && to.kind < m_Type->kind)) return false;
    if (to.kind == TypeKind::Int32)
        *this = Value(int32_t(std::clamp(n, -2147483648.0, 2147483647.0)));
    else if (to.kind == TypeKind::Single)
        *this = Value(float(n));
    else if (to.kind == TypeKind::Double)
        *this = Value(n);
    else
        return false;
    return true;
}
Value Field::Get(void* object) const { return type->storage->box(static_cast<char*>(object) + offset); }
void Field::Set(void* object, const Value& value) const {
    type->storage->assign(static_cast<char*>(object) + offset, value);
}

bool Method::Invoke(ScriptObject* self, std::span<Value> arguments, Value* result) const {
    if (arguments.size() != parameters.size() || arguments.size() > 16) return false;
    if (!self && !function) AnyRef().Object();
    void* addresses[16];
    for (size_t i = 0; i < arguments.size(); ++i) {
        if (!arguments[i].ConvertTo(*parameters[i].type)) return false;
        if (parameters[i].byReference) arguments[i] = parameters[i].type->storage->box(arguments[i].Data());
        addresses[i] = arguments[i].Data();
    }
    call(*this, self, addresses, result);
    return true;
}

// --- coroutines
using Handle = std::coroutine_handle<Coroutine::promise_type>;
Coroutine::Coroutine(promise_type* run) : m_Run(run) {
    if (run) ++run->references;
}
Coroutine::~Coroutine() {
    if (m_Run && --m_Run->references == 0) Handle::from_promise(*m_Run).destroy();
}
bool Coroutine::IsDone() const { return !m_Run || Handle::from_promise(*m_Run).done(); }
bool Coroutine::MoveNext() const {
    if (IsDone()) return false;
    Coroutine keep = *this; // it may drop its last handle while it runs
    m_Run->yielded = {};
    Handle::from_promise(*m_Run).resume();
    if (m_Run->error) std::rethrow_exception(std::exchange(m_Run->error, nullptr));
    return !IsDone();
}

// --- natives
void NativeBinder::Bind(const char* name, const std::type_info& signature, void (*function)()) {
    for (auto* native = AnyNative::first; native; native = native->next) {
        if (std::strcmp(native->name, name)) continue;
        if (native->signature == signature)
            native->function = function;
        else
            m_Mismatches += std::string(name) + ": script and engine differ on its signature\n";
    }
}
std::string NativeBinder::Report() const {
    std::string report = m_Mismatches;
    for (auto* native = AnyNative::first; native; native = native->next)
        if (!native->function && m_Mismatches.find(std::string(native->name) + ":") == std::string::npos)
            report += std::string(native->name) + ": the engine has none\n";
    return report;
}

} // namespace Script
