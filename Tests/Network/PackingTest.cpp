// The forms in which values travel.
#include "Runtime/Network/InvokeRPCMethod.h"
#include "Runtime/Network/PingTime.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Network/BitStream.h"
#include "Tests/Network/Remote.h"

namespace Api = UlmarEngine;

TEST(BitStreams, KeepTheirOrderAtAnyOffsetAndSize) {
    BitStream stream;
    stream.WriteBit(true);
    stream.WriteBits(0x2A5, 10);
    stream.Write(uint16_t(0x1234));
    EXPECT_THAT(stream.GetBytes(), ElementsAre(0b1'1010010, 0b1'10'00010, 0b010'00110, 0b100'00000));

    for (int32_t i = 0; i < 1000; ++i) stream.Write(i * 7919);
    stream.Skip(27);
    for (int32_t i = 0; i < 1000; ++i) ASSERT_EQ(stream.ReadOrZero<int32_t>(), i * 7919);
    uint8_t untouched = 7;
    EXPECT_FALSE(stream.Read(untouched));
    EXPECT_EQ(untouched, 7);
}

TEST(ViewIDs, TakeTheShortestFormThatHoldsThem) {
    const std::pair<NetworkViewID, size_t> cases[] = {
        {{15, 1023, 1}, 16}, {{0, 1024, 1}, 32},  {{32767, 16383, 1}, 32}, {{0, 16384, 1}, 0},     {{32768, 0, 1}, 0},
        {{0, 16383, 0}, 16}, {{0, 16384, 0}, 32}, {{0, 536870911, 0}, 32}, {{0, 536870912, 0}, 0},
    };
    for (const auto& [id, bits] : cases) {
        BitStream stream;
        NetworkViewID read;
        EXPECT_EQ(id.Write(stream), bits > 0) << id.ToString();
        EXPECT_EQ(stream.GetBitCount(), bits) << id.ToString();
        EXPECT_EQ(read.Read(stream) && read == id, bits > 0) << id.ToString();
    }
    BitStream stream;
    ASSERT_TRUE((NetworkViewID{2, 0x107, 1}.Write(stream)));
    EXPECT_THAT(stream.GetBytes(), ElementsAre(0b00'0010'00, 0b000111'01));
}

TEST(StatePackers, SendDriftOnceItHasAddedUp) {
    StatePacker::Record sent, received, next;
    const auto transmit = [&](float value, int32_t count) {
        BitStream stream;
        StatePacker writer(stream, StatePacker::kWriting, &next, sent);
        writer.Serialize(value, 1e-5f);
        writer.Serialize(count);
        sent.swap(next);

        StatePacker reader(stream, StatePacker::kReading, &next, received);
        float readValue = -1;
        int32_t readCount = -1;
        reader.Serialize(readValue, 1e-5f);
        reader.Serialize(readCount);
        received.swap(next);
        EXPECT_EQ(readCount, count);
        EXPECT_EQ(writer.HasChanged(), stream.GetBitCount() > 2);
        return std::pair(stream.GetBitCount(), readValue);
    };
    EXPECT_EQ(transmit(9e-6f, 5), std::pair(size_t(34), 0.f));
    EXPECT_EQ(transmit(9e-6f, 5), std::pair(size_t(2), 0.f));
    EXPECT_EQ(transmit(18e-6f, 5), std::pair(size_t(34), 18e-6f));
    EXPECT_EQ(transmit(NAN, 5).first, 34u);
}

namespace {
struct Callee : Api::ScriptBehaviour {
    static void Describe(Script::Description<Callee>& type) {
        type.Class<Api::ScriptBehaviour>("Test.Callee");
        type.Method("Hail", &Callee::Hail);
        type.Method("TakeByte", &Callee::TakeByte);
    }
    void Hail(bool loud, const Script::String& text, Api::Vector3 from, const Script::Array<int32_t>& numbers,
              Api::NetworkMessageInfo info) {
        NetworkWorld::heard.push_back(text.Utf8() + " " +
                                      std::to_string(loud + int(from.z) + numbers[1] + int(info.timestamp)));
    }
    void TakeByte(uint8_t) { ADD_FAILURE(); }
};
} // namespace

TEST_F(NetworkTest, AMethodsParametersSayWhatIsRead) {
    ScriptBehaviour& callee = *Unwrap<ScriptBehaviour>(world.Add<Callee>());
    const auto invoke = [&](const char* method, int32_t count) {
        BitStream stream;
        stream.WriteBit(true);
        stream.WriteText("ahoy", 100);
        for (float x : {0, 0, 20}) stream.Write(x);
        stream.Write(count);
        for (uint32_t littleEndian : {0, 300}) stream.WriteBits(littleEndian, 32);
        return InvokeRPCMethod(callee, *callee.FindMethod(method), stream, {}, {}, 4'000'000, nullptr);
    };
    EXPECT_TRUE(invoke("Hail", 2));
    EXPECT_THAT(heard, ElementsAre("ahoy 4321"));
    EXPECT_FALSE(invoke("Hail", 3) || invoke("Hail", -1) || invoke("TakeByte", 2));
    EXPECT_THAT(TakeReports(),
                ElementsAre(HasSubstr("'Hail' of 'Test.Callee'"), HasSubstr("'Hail'"), HasSubstr("'TakeByte'")));
}

TEST_F(NetworkTest, AScriptsStreamTakesEveryKindOfValue) {
    struct Values {
        bool flag = false;
        float number = 0;
        Api::Vector3 place = {};
        Api::Quaternion turn = {0, 0, 0, 0};
        Api::NetworkPlayer player = {};
        Api::NetworkViewID view = {};
        std::array<uint8_t, 3> bytes = {};
    };
    BitStream message;
    StatePacker::Record sent, received;
    const auto pack = [&](StatePacker::Direction direction, StatePacker::Record& record, Values& values) {
        StatePacker packer(message, direction, &record, {});
        const auto stream = Script::New<Api::BitStream>();
        stream->m_Ptr = &packer;
        EXPECT_EQ(stream->isReading(), direction == StatePacker::kReading);
        stream->Serialize(values.flag);
        stream->Serialize(values.number, 0.1f);
        stream->Serialize(values.place);
        stream->Serialize(values.turn);
        stream->Serialize(values.player);
        stream->Serialize(values.view);
        packer.Serialize(values.bytes);
        EXPECT_TRUE(packer.IsOK());
    };
    Values values = {true, 2.5f, {1, 0, -3}, {0, 0.6f, 0, 0.8f}, {7}, {0, 1234, 1}, {9, 8, 7}}, read;
    pack(StatePacker::kWriting, sent, values);
    pack(StatePacker::kReading, received, read);
    EXPECT_EQ(message.GetUnreadBits(), 0u);
    EXPECT_EQ(
        std::tie(read.flag, read.number, read.place, read.turn, read.player, read.view, read.bytes),
        std::tie(values.flag, values.number, values.place, values.turn, values.player, values.view, values.bytes));
    EXPECT_EQ(received, sent);
}

TEST_F(NetworkTest, EveryPingFinishes) {
    EXPECT_EQ(InternetChecksum(std::vector<uint8_t>{0x00, 0x01, 0xF2, 0x03, 0xF4, 0xF5, 0xF6, 0xF7}), 0x0D22);
    const auto nowhere = manager.Ping("no address"), loopback = manager.Ping("127.0.0.1");
    ASSERT_TRUE(Play([&] { return nowhere->isDone && loopback->isDone; }));
    EXPECT_EQ(nowhere->time, -1);
    EXPECT_LT(loopback->time, 1000); // -1 where this user may send no ICMP
}
