#pragma once
#include "ScriptCore/Type.h"

namespace Script::Inside {

template <class F, class R, class... A>
concept Callable = std::is_invocable_r_v<R, F, A...>;

struct DelegateCall {
    AnyRef object;              ///< a function's is the object that keeps it
    AnyMethod method = nullptr; ///< null for a function
    void (*run)() = nullptr;    ///< really R (*)(const DelegateCall&, A...)
    const Method* described = nullptr;
    bool operator==(const DelegateCall& other) const;
};

/// What delegates of all signatures share. Copies share one list of calls, which never changes.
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
    static bool HasParameters(const Method& method, std::initializer_list<const Type*> parameters); ///< and no result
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
