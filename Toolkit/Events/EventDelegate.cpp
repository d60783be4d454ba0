/*
 * Stores callbacks as a component with a method name, or as a raw callable, and runs them singly
 * or in lists. The setters forget whatever was found before; Cache then resolves the name on first
 * need, leaving either a ready callback or, for a method with parameters, a Method to be invoked
 * with the values of its Parameters. Running a list goes through Run, which remembers what was
 * called, because callbacks may change the list under the loop. Adding and removing look entries
 * up by what they would call, so an equal entry is found even if it is another object.
 */
#include "Toolkit/Events/EventDelegate.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Binding/PublicMembers.h"
#include <algorithm>
#include <cassert>

namespace UlmarEngine::Brix {

static constexpr char kDelegateMarker[] = "[delegate]";

// ---- Bound arguments

void EventDelegate::Parameter::Describe(Description<Parameter>& type) {
    type.Class<ScriptObject>("EventDelegate+Parameter", Serializable());
    type.Field("obj", &Parameter::obj);
    type.Field("field", &Parameter::field);
}

// The explicit value wins and is returned without a look at `obj`. Otherwise the member is read
// anew on each call, so the method receives its present value; just the lookup is kept.
Value EventDelegate::Parameter::value() {
    if (mValue != nullptr) return mValue;
    // The flag is set before the search, so a name that was not found is not searched for again.
    if (!std::exchange(cached, true)) {
        const bool namesMember = obj && !String::IsNullOrEmpty(field);
        mMemberOwner = namesMember ? &obj->GetType() : nullptr;
        // A property takes precedence over a field of the same name.
        propInfo = namesMember ? mMemberOwner->FindProperty(field.Utf8()) : nullptr;
        fieldInfo = namesMember && !propInfo ? FindPublicField(*mMemberOwner, field.Utf8()) : nullptr;
    }
    if (!obj) return nullptr;
    // `obj` may have been replaced since the lookup. If the new object is not of the class that
    // has the member, reading it would access the wrong type, so the object itself becomes the
    // value.
    const bool hasMember = (propInfo || fieldInfo) && mMemberOwner->IsAssignableFrom(obj->GetType());
    return hasMember ? ReadMember(*obj, propInfo, fieldInfo) : Value(obj);
}

const Type& EventDelegate::Parameter::type() const {
    if (const Type* ofValue = mValue.GetType()) return *ofValue;
    return obj ? obj->GetType() : TypeOf<void>();
}

// ---- What is called

void EventDelegate::Describe(Description<EventDelegate>& type) {
    type.Class<ScriptObject>("EventDelegate", Serializable());
    // Neither a raw callback nor the result of the lookup is described here. A loaded delegate
    // therefore starts from its names, and Cache finds the method again.
    type.Field("mTarget", &EventDelegate::mTarget, SerializeField());
    type.Field("mMethodName", &EventDelegate::mMethodName, SerializeField());
    type.Field("mParameters", &EventDelegate::mParameters, SerializeField());
    type.Field("oneShot", &EventDelegate::oneShot);
}

// The arguments go as well, since they were bound to the parameters of the old method.
void EventDelegate::ForgetMethod() {
    mRawDelegate = mCached = false;
    mCachedCallback = nullptr;
    mMethod = nullptr;
    mParameters.Clear();
}

void EventDelegate::SetTarget(const Ref<ScriptBehaviour>& target) { Set(target, mMethodName); }
void EventDelegate::SetMethodName(const String& methodName) { Set(mTarget, methodName); }
void EventDelegate::Clear() { Set(nullptr, nullptr); }

void EventDelegate::Set(Ref<ScriptBehaviour> target, String methodName) {
    ForgetMethod();
    mTarget = std::move(target);
    mMethodName = std::move(methodName);
}

static Ref<ScriptBehaviour> GetBehaviour(const EventDelegate::Callback& callback) {
    return Ref<ScriptObject>(callback.Target()).As<ScriptBehaviour>();
}

String EventDelegate::GetMethodName(const Callback& callback) {
    const Method* method = callback.GetMethod();
    return method ? String(method->name) : String();
}

void EventDelegate::Set(const Callback& call) {
    Clear();
    if (call == nullptr) return;
    const Ref<ScriptBehaviour> target = GetBehaviour(call);
    // A described method of a component is kept by name, which makes it equal to a delegate that
    // was built from the same target and name.
    if (target && call.GetMethod()) return Set(target, GetMethodName(call));
    mRawDelegate = true;
    mCachedCallback = call;
}

void EventDelegate::Cache() {
    // Setting the flag first means that a failed lookup logs its error once, not on each call.
    // ForgetMethod clears the flag, so a new target or name is looked up afresh.
    if (std::exchange(mCached, true) || mRawDelegate || !HasNamedTarget()) return;
    const Type& owner = mTarget->GetType();
    mMethod = owner.FindOnlyMethod(mMethodName.Utf8());
    if (!mMethod) {
        Debug::LogError("Could not find the method '" + mMethodName + "' on " + owner.name +
                            ": its Describe must list it, and only once.",
                        mTarget);
    } else if (mMethod->type != &TypeOf<void>()) {
        Debug::LogError(String(owner.name) + "." + mMethodName + " must return void to be an event's callback.",
                        mTarget);
    } else if (mMethod->parameters.empty()) {
        // The method is moved into the callback and mMethod becomes null, so Execute takes the
        // direct path and builds no arguments.
        mCachedCallback = Callback::Bind(mTarget, *std::exchange(mMethod, nullptr));
        mParameters.Clear();
    } else {
        // Stored arguments survive if their number fits. Two of them for a method with three
        // parameters are all replaced, by three empty ones.
        if (mParameters.size() != mMethod->parameters.size()) mParameters.assign(mMethod->parameters.size(), nullptr);
        for (int i = 0; i < mParameters.Count(); ++i) {
            if (!mParameters[i]) mParameters[i] = New<Parameter>();
            mParameters[i]->expectedType = mMethod->parameters[size_t(i)].type;
        }
    }
}

Array<Ref<EventDelegate::Parameter>>& EventDelegate::parameters() {
    Cache();
    return mParameters;
}

bool EventDelegate::isValid() {
    Cache();
    return IsCallable();
}

bool EventDelegate::isEnabled() {
    Cache();
    // A raw delegate stores no component that could be disabled.
    return mRawDelegate || (mTarget && mTarget->enabled());
}

// ---- Calling

bool EventDelegate::Execute() {
    Cache();
    if (mCachedCallback != nullptr) {
        mCachedCallback();
        return true;
    }
    // A destroyed target is still called until its memory is freed.
    ScriptObject* target = mMethod ? mTarget.Record()->object : nullptr;
    if (target) InvokeWithArguments(*target);
    return target != nullptr;
}

void EventDelegate::InvokeWithArguments(ScriptObject& target) {
    // The method may change this delegate, run it again, or drop the last reference to it.
    const Ref<EventDelegate> self = this;
    // This reference outlives a change of mMethod during the call, and serves below to detect such
    // a change.
    const Method& method = *mMethod;
    // The list is moved out, so that a nested run of this delegate fills a list of its own. It is
    // handed back at the end to reuse its memory.
    List<Value> arguments = std::move(mArgs);
    for (const Ref<Parameter>& parameter : mParameters) arguments.Add(parameter ? parameter->value() : Value());

    if (!method.Invoke(&target, arguments)) LogArgumentMismatch();
    // If the call gave this delegate another method, mParameters no longer belongs to `method`,
    // and a count of 0 keeps the results from being written into it. The smaller size guards
    // against parameters that were added or removed meanwhile.
    const size_t count = mMethod == &method ? std::min(mParameters.size(), method.parameters.size()) : 0;
    for (int i = 0; i < std::min(int(count), arguments.Count()); ++i)
        if (method.parameters[size_t(i)].byReference && mParameters[i]) mParameters[i]->SetValue(arguments[i]);
    arguments.Clear();
    mArgs = std::move(arguments);
}

// Must run while mMethod is still set. An argument bound to a member is listed with the type of
// its object, and a missing one as void.
void EventDelegate::LogArgumentMismatch() const {
    Array<String> expected, received;
    for (const Method::Parameter& parameter : mMethod->parameters) expected.Add(parameter.type->name);
    for (const Ref<Parameter>& parameter : mParameters)
        received.Add((parameter ? parameter->type() : TypeOf<void>()).name);
    const auto join = [](const Array<String>& names) {
        return names.empty() ? "no arguments" : String::Join(", ", names);
    };
    const String owner = mTarget ? String(mTarget->GetType().name) + "." : String();
    Debug::LogError("Error calling " + owner + mMethodName + ": the bound arguments do not fit its parameters." +
                    "\n  Expected: " + join(expected) + "\n  Received: " + join(received));
}

// ---- Comparing

bool EventDelegate::Equals(const ScriptObject* object) const {
    if (!object) return !IsCallable();
    const auto* other = dynamic_cast<const EventDelegate*>(object);
    if (!other) return false;
    // Works on the fields as they stand and does not call Cache. A raw delegate has no names to
    // compare, so one raw side is enough to compare the callbacks instead.
    if (mRawDelegate || other->mRawDelegate) return mCachedCallback == other->mCachedCallback;
    return mTarget == other->mTarget && mMethodName == other->mMethodName;
}

namespace {
/// A closure equals only its own copies, but all closures of one lambda expression run the same function.
struct CallbackCode : EventDelegate::Callback {
    explicit CallbackCode(const EventDelegate::Callback& callback) : Delegate(callback) {}
    // Needs a callback that is not null, or back() would read from an empty list. Raw delegates
    // fulfil this, since Set returns before it marks a null callback as raw.
    auto Get() const { return GetCalls().back().run; }
};
} // namespace

// Without this, a lambda that adds a fresh copy of itself with each call would keep a run of the
// list going forever: each new closure differs from the last, though the code is the same.
bool EventDelegate::Repeats(const EventDelegate& other) const {
    const auto isFunction = [](const EventDelegate& d) { return d.mRawDelegate && !d.mCachedCallback.Target(); };
    if (!isFunction(*this) || !isFunction(other)) return Equals(&other);
    return CallbackCode(mCachedCallback).Get() == CallbackCode(other.mCachedCallback).Get();
}

bool EventDelegate::Matches(const Callback& callback) {
    if (callback == nullptr) return !isValid();
    // This finds raw callbacks and methods that are already bound. The names below find a method
    // that was not looked up yet or that takes parameters.
    if (callback == mCachedCallback) return true;
    return HasNamedTarget() && mTarget == GetBehaviour(callback) && mMethodName == GetMethodName(callback);
}

int32_t EventDelegate::GetHashCode() const {
    // All delegates share one hash, since everything that Equals compares may change.
    static const int32_t s_Hash = String("EventDelegate").GetHashCode();
    return s_Hash;
}

String EventDelegate::ToString() const {
    if (!mTarget) return mRawDelegate ? kDelegateMarker : nullptr;
    return GetClassName(*mTarget) + "/" + (String::IsNullOrEmpty(mMethodName) ? kDelegateMarker : mMethodName);
}

// ---- Lists

static String GetMessage(const std::exception& error) {
    const auto* scripted = dynamic_cast<const Exception*>(&error);
    if (!scripted || !scripted->inner) return error.what();
    try {
        // An exception_ptr does not reveal what it holds, so the inner exception is thrown again
        // to read its message.
        std::rethrow_exception(scripted->inner);
    } catch (const std::exception& inner) { return inner.what(); }
}

// Catching here lets the entries after a failed one still run.
static void ExecuteAndLog(EventDelegate& entry) {
    try {
        entry.Execute();
    } catch (const std::exception& error) { Debug::LogError(GetMessage(error)); }
}

namespace {
/// One run of a list. It keeps the entries that the list began with, followed by those that were called. Runs nest on
/// one shared stack, so that none allocates.
class Run {
public:
    // A list of 3 on an empty stack gives mFirst 0 and mFirstCalled 3. If its first entry runs a
    // list of 2, that run starts at 4 and its calls at 6.
    explicit Run(const EventDelegateList& list) : mFirst(s_Stack.size()), mFirstCalled(mFirst + list.size()) {
        s_Stack.insert(s_Stack.end(), list.begin(), list.end());
    }
    Run(const Run&) = delete;
    ~Run() {
        assert(s_Stack.size() >= mFirstCalled && "Runs must end in the reverse order of their beginning.");
        s_Stack.resize(mFirst);
    }

    bool IsDue(const Ref<EventDelegate>& entry) const {
        const auto first = s_Stack.begin() + ptrdiff_t(mFirst), firstCalled = s_Stack.begin() + ptrdiff_t(mFirstCalled);
        // Entries that were there from the beginning are compared by identity alone, so two equal
        // ones both run. An entry added later must also not repeat one that was called.
        const bool wasAdded = std::find(first, firstCalled, entry) == firstCalled;
        return std::none_of(firstCalled, s_Stack.end(), [&](const Ref<EventDelegate>& called) {
            return called == entry || (wasAdded && entry->Repeats(*called));
        });
    }
    void Call(const Ref<EventDelegate>& entry) {
        // Recorded before the call, which also keeps the entry alive if it removes itself from the
        // list.
        s_Stack.push_back(entry);
        ExecuteAndLog(*entry);
    }

private:
    static inline std::vector<Ref<EventDelegate>> s_Stack; ///< empty between runs
    // Positions stay valid when a nested run makes the vector grow; iterators would not.
    const size_t mFirst, mFirstCalled;
};
} // namespace

void EventDelegate::Execute(EventDelegateList& list) {
    Run run(list);
    // The index stays put after a call. The next pass finds that entry no longer due and steps on,
    // or finds its successor: in [A, B] with a one-shot A, B slides to 0 and runs next.
    for (int i = 0; i < list.Count();) {
        const Ref<EventDelegate> entry = list[i];
        if (!entry || !run.IsDue(entry)) {
            ++i;
            continue;
        }
        run.Call(entry);
        // Must be determined before the removal below, which would itself change what is at `i`.
        const bool hasMoved = i >= list.Count() || list[i] != entry;
        if (entry->oneShot) {
            // The search yields -1 if the callback has already taken its entry out of the list.
            const int place = hasMoved ? list.FindIndex([&](const auto& other) { return other == entry; }) : i;
            if (place >= 0) list.RemoveAt(place);
        }
        if (hasMoved) i = 0; // entries that are still due may have moved, too
    }
}

bool EventDelegate::IsValid(const EventDelegateList& list) {
    return list.FindIndex([](const Ref<EventDelegate>& entry) { return entry && entry->isValid(); }) >= 0;
}

Ref<EventDelegate> EventDelegate::Set(EventDelegateList& list, const Callback& callback) {
    const Ref<EventDelegate> entry = New<EventDelegate>(callback);
    Set(list, entry);
    return entry;
}

// The entry is taken by value, so it survives Clear even if this list held the last reference to
// it.
void EventDelegate::Set(EventDelegateList& list, Ref<EventDelegate> entry) {
    list.Clear();
    list.Add(std::move(entry));
}

static int Find(const EventDelegateList& list, const EventDelegate::Callback& callback) {
    return list.FindIndex([&](const Ref<EventDelegate>& entry) { return entry && entry->Matches(callback); });
}

static int Find(const EventDelegateList& list, const Ref<EventDelegate>& wanted) {
    // A null `wanted` reaches Equals as null and so finds the first entry that is not callable.
    const EventDelegate* other = wanted ? &*wanted : nullptr;
    return list.FindIndex([&](const Ref<EventDelegate>& entry) { return entry && entry->Equals(other); });
}

Ref<EventDelegate> EventDelegate::Add(EventDelegateList& list, const Callback& callback, bool oneShot) {
    // The entry that was there keeps its own oneShot; the argument applies to new entries.
    if (const int index = Find(list, callback); index >= 0) return list[index];
    const Ref<EventDelegate> entry = New<EventDelegate>(callback);
    entry->oneShot = oneShot;
    list.Add(entry);
    return entry;
}

void EventDelegate::Add(EventDelegateList& list, const Ref<EventDelegate>& entry, bool oneShot) {
    // `entry` must not be null. Without a target and a name there is nothing to copy but the
    // callback.
    if (!entry->HasNamedTarget()) {
        Add(list, entry->mCachedCallback, oneShot);
    } else if (Find(list, entry) < 0) {
        // Because the list gets a copy, giving `entry` another target later does not change what
        // the list calls.
        const Ref<EventDelegate> copy = New<EventDelegate>(entry->mTarget, entry->mMethodName);
        copy->mParameters = entry->mParameters;
        copy->oneShot = oneShot;
        list.Add(copy);
    }
}

static bool RemoveIfFound(EventDelegateList& list, int index) {
    if (index >= 0) list.RemoveAt(index);
    return index >= 0;
}

bool EventDelegate::Remove(EventDelegateList& list, const Callback& callback) {
    return RemoveIfFound(list, Find(list, callback));
}

// Removes the first match and leaves later equal entries in place.
bool EventDelegate::Remove(EventDelegateList& list, const Ref<EventDelegate>& entry) {
    return RemoveIfFound(list, Find(list, entry));
}

} // namespace UlmarEngine::Brix
