#pragma once
#include "ScriptCore/Type.h"

namespace Script::Inside {

template <class F, class R, class... A>
concept Callable = std::is_invocable_r_v<R, F, A...>;

struct DelegateCall {
    AnyRef object;                     ///< for a function: the FunctionObject that holds it
    AnyMethod method = nullptr;        ///< null for a function
    void (*run)() = nullptr;           ///< points to an R (*)(const DelegateCall&, A...)
    const Method* described = nullptr; ///< set when the method was found by name
    bool operator==(const DelegateCall& other) const;
};

/// The part of a delegate that doesn't depend on its signature. Copies share one immutable list of calls.
class AnyDelegate {
public:
    AnyDelegate() = default;

protected:
    struct Calls {
        std::vector<DelegateCall> list;
        std::atomic<int32_t> references = 1;
        static void Free(Calls* calls) { delete calls; }
    };
    explicit AnyDelegate(DelegateCall call);
    const std::vector<DelegateCall>& GetCalls() const { return m_Calls ? m_Calls->list : ThrowNothingToCall(); }
    /// Whether the method takes just these parameters, none by reference to write to, and returns nothing.
    static bool HasParameters(const Method& method, std::initializer_list<const Type*> parameters);
    void Add(const AnyDelegate& other);
    void Remove(const AnyDelegate& other);
    bool Equals(const AnyDelegate& other) const;
    AnyRef Target() const;
    const Method* GetMethod() const;

    Shared<Calls> m_Calls;

private:
    void Set(std::vector<DelegateCall> list);
    [[noreturn]] static const std::vector<DelegateCall>& ThrowNothingToCall();
};

} // namespace Script::Inside
