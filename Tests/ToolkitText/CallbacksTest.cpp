// Event delegates and property bindings, which find members by name.
#include "Tests/ToolkitText/TextWorld.h"
#include "Toolkit/Binding/PropertyBinding.h"
#include "Toolkit/Events/EventDelegate.h"

namespace {
struct Counter : ScriptBehaviour {
    static void Describe(Description<Counter>& type) {
        type.Class<ScriptBehaviour>("Test.Counter");
        type.Field("count", &Counter::count);
        type.Field("speed", &Counter::speed);
        type.Field("word", &Counter::word);
        type.Field("secret", &Counter::secret, Private());
        type.Property("twice", &Counter::twice);
        type.Method("Bump", &Counter::Bump);
        type.Method("Take", &Counter::Take);
        type.Method("Ask", &Counter::twice);
        type.Method("Overloaded", &Counter::Bump);
        type.Method("Overloaded", &Counter::Take);
    }
    int twice() const { return 2 * count; }
    void Bump() { ++count; }
    void Undescribed() { count += 100; }
    void Take(const Ref<Object>& object, int amount, int& total) {
        taken = object;
        count = total += amount;
    }
    int count = 0, secret = 0;
    float speed = 0;
    String word;
    Ref<Object> taken;
};
struct Heir : Counter {
    static void Describe(Description<Heir>& type) { type.Class<Counter>("Test.Heir"); }
};

struct Callbacks : TextWorld {
    const Ref<Counter> a = New<GameObject>("A")->AddComponent<Heir>(),
                       b = New<GameObject>("B")->AddComponent<Counter>();
    EventDelegateList list;
    std::string calls;
    EventDelegate::Callback Note(
        char name, std::function<void()> then = [] {}) {
        return [=, this] {
            calls += name;
            then();
        };
    }
};
} // namespace

TEST_F(Callbacks, ADescribedMethodIsKeptByNameAndAnythingElseRaw) {
    const Ref<EventDelegate> named = EventDelegate::Add(list, {&*a, &Counter::Bump});
    const Ref<EventDelegate> raw = EventDelegate::Add(list, {&*a, &Counter::Undescribed});
    EXPECT_EQ(named->ToString() + " " + raw->ToString(), "Heir/Bump [delegate]");
    EXPECT_EQ(EventDelegate::Add(list, {&*a, &Counter::Bump}, true), named);
    EventDelegate::Add(list, New<EventDelegate>(a, "Bump"));
    EventDelegate::Execute(list);
    EXPECT_EQ(a->count, 101);
    EXPECT_EQ(list.Count(), 2);

    EXPECT_TRUE(New<EventDelegate>()->Equals(nullptr));
    EXPECT_TRUE(EventDelegate::Remove(list, {&*a, &Counter::Bump}));
    EXPECT_FALSE(EventDelegate::Remove(list, {&*b, &Counter::Undescribed}));
}

TEST_F(Callbacks, RemovingARawDelegateRemovesThatOne) {
    EventDelegate::Add(list, Note('a'));
    const Ref<EventDelegate> second = EventDelegate::Add(list, Note('b'));
    EventDelegate::Add(list, Note('c'));
    EXPECT_TRUE(EventDelegate::Remove(list, second));
    EXPECT_FALSE(EventDelegate::Remove(list, second));
    EventDelegate::Execute(list);
    EXPECT_EQ(calls, "ac");
}

TEST_F(Callbacks, AMethodThatDoesNotFitIsReportedOnce) {
    for (auto [name, report, runs] : {std::tuple("Missing", "Could not find", false),
                                      {"Overloaded", "Could not find", false},
                                      {"Ask", "must return void", true}}) {
        const auto entry = New<EventDelegate>(a, name);
        EXPECT_EQ(entry->Execute(), runs);
        EXPECT_EQ(entry->Execute(), runs);
        EXPECT_TRUE(entry->isValid());
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr(report))) << name;
    }
}

TEST_F(Callbacks, BoundArgumentsAreReadAnewAndWrittenBack) {
    const auto entry = New<EventDelegate>(a, "Take");
    Array<Ref<EventDelegate::Parameter>>& parameters = entry->parameters();
    ASSERT_EQ(parameters.Count(), 3);
    parameters[0] = New<EventDelegate::Parameter>(b, "secret"); // not public, so the object itself is passed
    parameters[1] = New<EventDelegate::Parameter>(b, "twice");
    parameters[2]->SetValue(100);
    for (int count : {1, 2}) {
        b->count = count;
        entry->Execute();
    }
    EXPECT_EQ(a->count, 106);
    EXPECT_EQ(a->taken, b);

    parameters[1]->SetValue("text");
    EXPECT_TRUE(entry->Execute());
    EXPECT_THAT(TakeReports(),
                ElementsAre(AllOf(HasSubstr("Test.Heir.Take"), HasSubstr("Test.Counter, System.String"))));
}

TEST_F(Callbacks, ADestroyedTargetIsCalledWhileItsMemoryLasts) {
    const auto plain = New<EventDelegate>(a, "Bump"), bound = New<EventDelegate>(a, "Take");
    ASSERT_TRUE(plain->isEnabled() && bound->isEnabled());
    Object::DestroyImmediate(a->gameObject());
    plain->Execute();
    EXPECT_EQ(a->count, 1);
    EXPECT_FALSE(plain->isValid());
    RunFrames(1);
    plain->Execute();
    EXPECT_FALSE(bound->Execute());
}

TEST_F(Callbacks, AListMayChangeWhileItRuns) {
    EventDelegate::Add(list, Note('a'), true);
    EventDelegate::Add(list, Note('b', [&] { list.RemoveAt(0); }), true);
    EventDelegate::Add(list, Note('c', [] { throw Exception("outer", std::make_exception_ptr(Exception("inner"))); }),
                       true);
    list.Add(nullptr);
    EventDelegate::Add(list,
                       Note('d',
                            [&] {
                                EventDelegate::Add(
                                    list, [this] { calls += 'f'; }, true);
                            }),
                       true);
    EventDelegate::Add(list, Note('e'));
    EventDelegate::Execute(list);
    EventDelegate::Execute(list);
    EXPECT_EQ(calls, "abcdefe");

    calls.clear();
    EventDelegate::Set(list, Note('a'));
    EventDelegate::Add(list, Note('b', [&] { list.erase(list.begin(), list.begin() + 2); }));
    EventDelegate::Add(list, Note('c'));
    EventDelegate::Execute(list);
    EXPECT_EQ(calls, "abc");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("inner")));
}

TEST_F(Callbacks, ACallbackThatSetsItselfAgainWaitsForTheNextRun) {
    EventDelegate::Callback again;
    again = Note('a', [&] { EventDelegate::Set(list, again)->oneShot = true; });
    EventDelegate::Set(list, again);
    EventDelegate::Execute(list);
    EventDelegate::Execute(list);
    EXPECT_EQ(calls, "aa");

    int runs = 0;
    const std::function<void()> setNewLambda = [&] {
        if (++runs < 100) EventDelegate::Set(list, [&] { setNewLambda(); });
    };
    setNewLambda();
    EventDelegate::Execute(list);
    EXPECT_EQ(runs, 2);
}

// ---- Property bindings

TEST_F(Callbacks, AReferenceConvertsWhatItWrites) {
    const struct {
        const char* member;
        Value written;
        const char* read;
        bool isTaken = true, isLogged = !isTaken;
    } cases[] = {
        {"count", 2.5f, "3"},
        {"count", -2.5f, "-3"},
        {"count", "42", "42"},
        {"count", "4.2", "42", false},
        {"speed", "1.5", "1.5"},
        {"speed", 2, "1.5", false},
        {"word", 7, "7"},
        {"word", nullptr, ""},
        {"twice", 1, "84", false, false},
        {"secret", 1, "", false, false},
        {"enabled", false, "False"},
    };
    const auto reference = New<PropertyReference>(a, "");
    for (const auto& c : cases) {
        SCOPED_TRACE(String(c.member + String(" = ") + c.written.ToString()).Utf8());
        reference->SetName(c.member);
        EXPECT_EQ(reference->Set(c.written), c.isTaken);
        EXPECT_EQ(reference->Get().ToString(), c.read);
        EXPECT_EQ(TakeReports().size(), size_t(c.isLogged));
    }
    EXPECT_EQ(reference->ToString(), "Heir.enabled");
    EXPECT_FALSE(reference->isEnabled());
    EXPECT_TRUE(PropertyReference::Convert(TypeOf<Vector2>(), TypeOf<String>()));
    EXPECT_FALSE(PropertyReference::Convert(TypeOf<String>(), TypeOf<int32_t>()));
}

TEST_F(Callbacks, ABindingCopiesWhenAndWhereItIsTold) {
    const auto bind = [&](const Ref<Component>& target, const char* member) {
        const auto binding = ui->AddComponent<PropertyBinding>();
        binding->source = New<PropertyReference>(a, "count");
        binding->target = New<PropertyReference>(target, member);
        return binding;
    };
    const Ref<UILabel> label = AddLabel("");
    const auto once = bind(label, "text");
    once->update = PropertyBinding::UpdateCondition::OnStart;
    bind(b, "count")->direction = bind(b, "speed")->direction = PropertyBinding::Direction::BiDirectional;
    a->count = 1;
    RunFrames(2);
    b->count = 5;
    RunFrames(1);
    EXPECT_EQ(a->count, 5);
    a->count = 6;
    b->count = 7;
    RunFrames(1);
    EXPECT_EQ(std::tuple(a->count, b->count, b->speed), std::tuple(6, 6, 0));
    EXPECT_EQ(label->text(), "1");
    EXPECT_FALSE(once->enabled());

    Object::DestroyImmediate(b->gameObject());
    RunFrames(2);
}
