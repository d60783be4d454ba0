#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class EventDelegate;
using EventDelegateList = List<Ref<EventDelegate>>;

/// A callback that a scene can store: a script component, the name of one of its described methods, and the arguments
/// bound to it. The method is looked up once, on first need. Any other callback (a lambda, a method that is not
/// described) is kept as it is, is called "raw", and is not stored. Controls keep one list of these for each event:
///     EventDelegate::Add(button->onClick, {this, &Shop::Buy});
class EventDelegate : public ScriptObject {
public:
    using Callback = Delegate<void()>;

    /// One bound argument: an explicit value, else the member `field` of `obj`, else `obj` itself.
    class Parameter : public ScriptObject {
    public:
        static void Describe(Description<Parameter>& type);
        Parameter() = default;
        Parameter(Ref<Object> obj, String field) : obj(std::move(obj)), field(std::move(field)) {}
        explicit Parameter(Value value) : mValue(std::move(value)) {}

        Value value();
        void SetValue(Value value) { mValue = std::move(value); }
        const Type& type() const; ///< the type of the explicit value, else of `obj` (not its member), else void

        Ref<Object> obj;
        String field;
        const Type* expectedType = &TypeOf<void>(); ///< the type of the method's parameter
        bool cached = false;                        ///< the member was looked up; it stays the same if `field` changes
        const Property* propInfo = nullptr;
        const Field* fieldInfo = nullptr;

    private:
        Value mValue;
        const Type* mMemberOwner = nullptr; ///< the class in which the member was found
    };

    static void Describe(Description<EventDelegate>& type);
    EventDelegate() = default;
    explicit EventDelegate(const Callback& call) { Set(call); }
    EventDelegate(const Ref<ScriptBehaviour>& target, const String& methodName) { Set(target, methodName); }

    // Each setter forgets the method that was found, and the bound arguments.
    const Ref<ScriptBehaviour>& target() const { return mTarget; }
    void SetTarget(const Ref<ScriptBehaviour>& target);
    const String& methodName() const { return mMethodName; }
    void SetMethodName(const String& methodName);
    void Set(Ref<ScriptBehaviour> target, String methodName);
    void Clear();

    Array<Ref<Parameter>>& parameters(); ///< one for each parameter of the method
    bool isValid();                      ///< raw, or a live target with a method name; the method need not exist
    bool isEnabled();
    bool Execute(); ///< returns false if there was nothing to call

    /// Ignores bound arguments and oneShot. Null equals a delegate that is not valid.
    bool Equals(const ScriptObject* other) const override;
    bool Matches(const Callback& callback);
    bool Repeats(const EventDelegate& other) const; ///< true if equal, or made from the same lambda expression
    int32_t GetHashCode() const override;
    String ToString() const override; ///< "Shop/Buy"

    /// Runs the entries in order and logs what they throw. Entries may change the list. One that is added during the
    /// run is run as well, but waits for the next run if it repeats one that has run already.
    static void Execute(EventDelegateList& list);
    static bool IsValid(const EventDelegateList& list); ///< true if any entry is valid
    static Ref<EventDelegate> Set(EventDelegateList& list, const Callback& callback);
    static void Set(EventDelegateList& list, Ref<EventDelegate> entry);
    /// Returns the new entry, or the equal one that was there.
    static Ref<EventDelegate> Add(EventDelegateList& list, const Callback& callback, bool oneShot = false);
    // These add a copy that shares the bound arguments of `entry`.
    static void Add(EventDelegateList& list, const Ref<EventDelegate>& entry) { Add(list, entry, entry->oneShot); }
    static void Add(EventDelegateList& list, const Ref<EventDelegate>& entry, bool oneShot);
    static bool Remove(EventDelegateList& list, const Callback& callback);
    static bool Remove(EventDelegateList& list, const Ref<EventDelegate>& entry);

    bool oneShot = false; ///< removed from its list after its first run

private:
    void Set(const Callback& call);
    void ForgetMethod();
    void Cache();
    bool HasNamedTarget() const { return mTarget && !String::IsNullOrEmpty(mMethodName); }
    bool IsCallable() const { return (mRawDelegate && mCachedCallback != nullptr) || HasNamedTarget(); }
    void InvokeWithArguments(ScriptObject& target);
    void LogArgumentMismatch() const;
    static String GetMethodName(const Callback& callback);

    Ref<ScriptBehaviour> mTarget;
    String mMethodName;
    Array<Ref<Parameter>> mParameters;

    Callback mCachedCallback;        ///< the raw callback, or a method without parameters
    const Method* mMethod = nullptr; ///< any other method
    List<Value> mArgs;               ///< scratch memory, empty between calls
    bool mRawDelegate = false;
    bool mCached = false;
};

} // namespace UlmarEngine::Brix
