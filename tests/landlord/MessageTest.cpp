// A room that talks nonsense: numbers out of any range, and good messages at the wrong moment. Nothing of it may end
// the game, and what the table keeps of a round stays what a round can be.
#include "landlord/TableTest.h"
#include "landlord/table/MessageGate.h"
#include "room/EventManager.h"
#include "support/LongPlay.h"

#include <google/protobuf/descriptor.h>

using google::protobuf::FieldDescriptor;
using Payload = google::protobuf::Message;

namespace {

// Feeds the table random messages and checks after each one that its Round still holds possible
// values. anyMessage picks a payload from the wrapper's descriptor, and fill walks through its
// fields by reflection, taking the numbers from number(), where oddities_ sets how many are out of
// place. The test asks faultOf about the message, sends it through EventManager and compares
// kept() before and after if it should have been refused.
class MessageTest : public TableTest, public LongPlay, public testing::WithParamInterface<int> {
protected:
    // Mostly a seat, a card or a count, and now and then anything.
    int number(const std::string& field) {
        constexpr int Odd[] = {-1, 3, 21, 55, 1000, INT32_MAX, INT32_MIN};
        if (random(100) < oddities_) return Odd[random(std::size(Odd))];
        // The field's name decides the range: 0 to Seats - 1 for a seat, 1 to 54 if it contains
        // "card", 1 to 17 otherwise.
        const bool isSeat = field.find("position") != std::string::npos || field == "dzpos";
        return isSeat ? random(Round::Seats) : 1 + random(field.find("card") != std::string::npos ? 54 : 17);
    }

    void fill(Payload& message) {
        const google::protobuf::Reflection& fields = *message.GetReflection();
        for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
            const FieldDescriptor* field = message.GetDescriptor()->field(i);
            // Required fields are filled each time, others are left out about once in four.
            if (!field->is_required() && random(4) == 0) continue;
            // Half of the lists get 17 entries, the others 0 to 23, so empty and overlong ones
            // occur too.
            const int count = !field->is_repeated() ? 1 : random(2) ? random(24) : 17;
            for (int entry = 0; entry < count; ++entry)
                fill(message, fields, field);
        }
    }
    void fill(Payload& message, const google::protobuf::Reflection& fields, const FieldDescriptor* field) {
        const int value = number(field->lowercase_name());
        const bool isList = field->is_repeated();
        switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
            return isList ? fields.AddInt32(&message, field, value) : fields.SetInt32(&message, field, value);
        case FieldDescriptor::CPPTYPE_INT64:
            return fields.SetInt64(&message, field, value);
        case FieldDescriptor::CPPTYPE_BOOL:
            return fields.SetBool(&message, field, random(2));
        case FieldDescriptor::CPPTYPE_STRING:
            // The first text would do harm if it were ever used as a format; the second has up to
            // 299 characters and may be empty.
            return fields.SetString(&message, field,
                                    random(2) ? "%s %d %n" : std::string(std::size_t(random(300)), 'x'));
        case FieldDescriptor::CPPTYPE_ENUM:
            // Drawn by index and then turned into its number, since the numbers of an enum may
            // have gaps.
            return fields.SetEnumValue(&message, field,
                                       field->enum_type()->value(random(field->enum_type()->value_count()))->number());
        case FieldDescriptor::CPPTYPE_MESSAGE:
            return fill(*(isList ? fields.AddMessage(&message, field) : fields.MutableMessage(&message, field)));
        default:
            // A kind of field without a case fails the test instead of staying empty unnoticed.
            FAIL() << field->full_name();
        }
    }

    std::unique_ptr<protocol::RMessageWrapper> anyMessage() {
        auto message = std::make_unique<protocol::RMessageWrapper>();
        const google::protobuf::Descriptor* wrapper = message->GetDescriptor();
        // Field 0 is passed over, as it is no payload. A payload with field number 5 belongs to
        // message type 4, hence the subtraction below.
        const FieldDescriptor* payload = wrapper->field(1 + random(wrapper->field_count() - 1));
        message->set_messagetype(protocol::RMessageWrapper::RMessageType(payload->number() - 1));
        // About one message in twenty names a type and brings no payload.
        if (random(20)) fill(*message->GetReflection()->MutableMessage(message.get(), payload));
        return message;
    }

    void expectRound(const Round& round) {
        const auto isBetween = [](int least, int most) {
            return testing::AllOf(testing::Ge(least), testing::Le(most));
        };
        EXPECT_TRUE(Round::isSeat(round.m_iPosition));
        EXPECT_THAT(round.m_iDizhuPosition, isBetween(Round::NoSeat, Round::Seats - 1));
        // Zero is a slot without a card.
        EXPECT_THAT(round.m_arrCards, testing::Each(isBetween(0, 54)));
        EXPECT_THAT(round.cardsLeft, testing::Each(isBetween(0, HandSlots)));
        EXPECT_THAT(round.m_arrCardCounter, testing::Each(isBetween(0, 4)));
    }

    int oddities_ = 0; // in a hundred numbers
};

// What a message that is refused must leave alone.
auto kept(const Round& round) {
    // The tuple holds copies, so what was taken before a message does not change with the table.
    return std::tuple(round.m_iPosition, round.m_iDizhuPosition, round.m_arrCards, round.cardsLeft, round.m_iBet,
                      round.m_arrPlayerId, round.m_vecLastCards, round.m_vecTipCards, round.wildcard);
}

} // namespace

TEST_P(MessageTest, NonsenseOfTheRoomEndsNothing) {
    openTable(GetParam());
    for (int i = 0; i < longer(300) && !HasFailure(); ++i) {
        if (!table()) enterTable(GetParam()); // the room has thrown the player out
        // Changes every 50 messages: 0 to 49 have no odd numbers, 50 to 99 about three in a
        // hundred, then none again.
        if (i % 50 == 0) oddities_ = i % 100 ? 3 : 0;
        auto message = anyMessage();
        SCOPED_TRACE(std::to_string(i) + ' ' + message->ShortDebugString());
        // Asked before the message is moved into the queue, after which it is no longer here to be
        // read.
        const bool isRefused = faultOf(*message);
        frame(); // what was under way before
        if (!table()) continue;
        // With a restart or a deal under way the table changes by itself, and a difference would
        // prove nothing about the message.
        const bool isResting = !table()->isScheduled("restart") && !table()->isScheduled("deal");
        const auto before = kept(*table());
        EventManager::sharedEventManager()->in(std::move(message));
        frame();
        if (!table()) continue;
        expectRound(*table());
        // The hall behind the table speaks too, and may have been first.
        std::unique_ptr<GameEvent> next = EventManager::sharedEventManager()->out();
        // Looking means taking out, so an event that was found is put back.
        const bool isAlone = !next;
        if (next) EventManager::sharedEventManager()->in(std::move(next));
        if (isRefused && isResting && isAlone) {
            EXPECT_EQ(kept(*table()), before);
        }
        if (random(30) == 0) pass(random(5));
    }
}

INSTANTIATE_TEST_SUITE_P(Both, MessageTest, testing::Values(TableTest::NormalZone, TableTest::WildcardZone));
