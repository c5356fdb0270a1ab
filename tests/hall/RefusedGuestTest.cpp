// Whoever was refused at a table may say whatever he likes: it changes nothing, for him or for anybody.
#include "hall/Rehearsal.h"
#include "hall/Routes.h"
#include "hall/landlord/Room.h"
#include "hall/poker/Room.h"
#include "hall/tables/HallPlayers.h"

#include <gmock/gmock.h>
#include <google/protobuf/message.h>

namespace {

constexpr int Numbers[] = {0, 1, -1, 54, INT32_MAX};

class RefusedGuestTest : public testing::Test {
protected:
    // His account has no coins, while zonesOf keeps only zones that ask for at least one, so he
    // has enough for none of them.
    RefusedGuestTest() {
        server.visit([&](hall::Hall& hall) {
            hall::Account& account = hall.accounts.create("wang", "老王");
            account.score = 0;
            poor = account.id;
        });
    }

    std::vector<hall::tables::Zone> everyZoneOf(const std::vector<int>& games) {
        std::vector<hall::tables::Zone> zones;
        server.visit([&](hall::Hall& hall) { zones = hall::tables::zonesOf(hall.world, games); });
        return zones;
    }
    // Those of these games that ask for coins.
    std::vector<hall::tables::Zone> zonesOf(const std::vector<int>& games) {
        std::vector<hall::tables::Zone> zones = everyZoneOf(games);
        std::erase_if(zones, [](const auto& zone) { return zone.minimum < 1; });
        return zones;
    }

    template <class Room>
    void expectNothing(const Room& room) {
        EXPECT_FALSE(room.tableOf(poor));
        server.visit([&](hall::Hall& hall) { EXPECT_EQ(hall.accounts.byId(poor)->score, 0); });
    }

    hall::Rehearsal server;
    // The rooms reach the accounts through this object, which hands each task to server.visit, so
    // they work on the same hall that the tests look into.
    hall::tables::HallPlayers players{[this](const auto& task) { server.visit(task); }};
    int poor = 0;
};

// Every field of the message, and of those in it.
void fill(google::protobuf::Message& message, int number) {
    // Walks the fields by reflection, so a field added to the protocol is met too. Messages are
    // filled by recursion, which ends only as long as no type contains itself; a list gets one
    // element. Field types without a case, such as booleans, keep their defaults.
    const google::protobuf::Descriptor& type = *message.GetDescriptor();
    const google::protobuf::Reflection& fields = *message.GetReflection();
    for (int i = 0; i < type.field_count(); ++i) {
        const google::protobuf::FieldDescriptor* field = type.field(i);
        using Kind = google::protobuf::FieldDescriptor;
        const bool isList = field->is_repeated();
        switch (field->cpp_type()) {
        case Kind::CPPTYPE_MESSAGE:
            fill(isList ? *fields.AddMessage(&message, field) : *fields.MutableMessage(&message, field), number);
            break;
        case Kind::CPPTYPE_INT32:
            isList ? fields.AddInt32(&message, field, number) : fields.SetInt32(&message, field, number);
            break;
        case Kind::CPPTYPE_INT64:
            isList ? fields.AddInt64(&message, field, number) : fields.SetInt64(&message, field, number);
            break;
        case Kind::CPPTYPE_STRING:
            isList ? fields.AddString(&message, field, "牌") : fields.SetString(&message, field, "牌");
            break;
        case Kind::CPPTYPE_ENUM:
            // An enum has at least one value, so value(0) exists; it is the first one declared,
            // not necessarily the number 0. A list of enums stays empty.
            if (!isList) fields.SetEnum(&message, field, field->enum_type()->value(0));
            break;
        default:
            break;
        }
    }
}

} // namespace

TEST_F(RefusedGuestTest, SaysEverythingInTheLandlordRoom) {
    using Wrapper = protocol::RMessageWrapper;
    const std::vector<hall::tables::Zone> zones = zonesOf({1, 2});
    int refusals = 0;
    hall::landlord::Room room(players, zones,
                              {[&](int, const Wrapper& message) {
                                   refusals +=
                                       message.messagetype() == Wrapper::REnterResult &&
                                       message.enterresult().enterresulttype() != protocol::REnterResult::ROOMOK;
                               },
                               [](int) {}, [](const std::string&) {}});
    room.open(1, poor);
    for (const hall::tables::Zone& zone : zones) {
        Wrapper request;
        request.set_messagetype(Wrapper::REnterRequest);
        request.mutable_enterrequest()->set_userid(poor);
        request.mutable_enterrequest()->set_peerid(zone.id);
        room.receive(1, request);
        for (int type = Wrapper::RMessageType_MIN; type <= Wrapper::RMessageType_MAX; ++type)
            for (const int number : Numbers) {
                Wrapper message;
                fill(message, number);
                if (!Wrapper::RMessageType_IsValid(type)) continue;
                // Must come after fill, which has put the first value of the enum here. Numbers
                // between MIN and MAX that the enum does not have were skipped above.
                message.set_messagetype(Wrapper::RMessageType(type));
                room.receive(1, message);
            }
        // Time passes before the check, so that a delayed consequence of the messages would be
        // seen too.
        room.advance(30);
        expectNothing(room);
    }
    EXPECT_GE(refusals, int(zones.size()));
    // Without zones the loop would try nothing and the line above would hold as 0 >= 0; this one
    // would not.
    EXPECT_GT(refusals, 0);
}

TEST_F(RefusedGuestTest, SaysEverythingInThePokerRoom) {
    constexpr int LastCode = 60;
    const std::vector<hall::tables::Zone> zones = zonesOf(hall::poker::gameTypes());
    ASSERT_FALSE(zones.empty());
    hall::poker::Room room(players, zones, {[](int, const auto&) {}, [](int) {}, [](const std::string&) {}});
    int line = 0;
    for (const hall::tables::Zone& zone : zones) {
        // Here the zone is named when the line is opened, so each zone gets a line number of its
        // own.
        room.open(++line, poor, zone.id, 0);
        for (int code = -1; code <= LastCode; ++code)
            for (const int number : Numbers) {
                hall::poker::Message message;
                // The keys run from '0' to 'z', 75 single characters in ASCII. The letter b is
                // among them, so the code can be put there only after this loop.
                for (char key = '0'; key <= 'z'; ++key)
                    message[std::string_view(&key, 1)] = number;
                message["b"] = code;
                room.receive(line, message);
            }
        room.advance(30);
        expectNothing(room);
    }
}

// The places of friends and of matches ask for no coins, and count for others.
TEST_F(RefusedGuestTest, SitsInARoomOrMatchOnlyAsAgreed) {
    int match = 0, roomOfOthers = 0;
    server.visit([&](hall::Hall& hall) {
        hall.now = [] { return std::time_t(1'800'000'060); }; // a minute after the beginning of a match
        // With a million coins he is not refused for being poor.
        hall.accounts.byId(poor)->score = 1'000'000;
        // When several matches are running the last one found is used; he joins it, so that below
        // only the way of entering can be wrong.
        for (const auto& each : hall.matches.visibleTo(poor, hall.now()))
            if (each.stateAt(hall.now()) == hall::Matches::State::Running) match = each.id;
        hall.matches.join(match, poor);
        const int owner = hall.accounts.create("li", "老李").id;
        roomOfOthers = *hall.rooms.open({.owner = owner, .zone = 109, .rounds = 8, .stake = 10, .fee = 300});
    });
    const struct {
        // Zone 108 opens with the match alone, and not when a room number is added; 109 stays
        // closed without a room and with a room of others, and the match does not open 103.
        int zone, friendRoom, match;
        bool isLetIn;
    } cases[] = {
        {108, 0, 0, false},     {109, 0, 0, false},   {109, roomOfOthers, 0, false}, {108, roomOfOthers, match, false},
        {103, 0, match, false}, {108, 0, match, true}};
    for (const auto& [zone, friendRoom, ofMatch, isLetIn] : cases) {
        SCOPED_TRACE(std::to_string(zone) + ' ' + std::to_string(friendRoom) + ' ' + std::to_string(ofMatch));
        // A new room for each case, so that a seat from an earlier one cannot count. It gets all
        // zones of the game, since zonesOf would leave out those that ask for nothing.
        hall::landlord::Room room(players, everyZoneOf({1}),
                                  {[](int, const auto&) {}, [](int) {}, [](const std::string&) {}});
        room.open(1, poor);
        protocol::RMessageWrapper request;
        request.set_messagetype(protocol::RMessageWrapper::REnterRequest);
        protocol::REnterRequest& wish = *request.mutable_enterrequest();
        wish.set_userid(poor);
        wish.set_peerid(zone);
        wish.set_roomid(friendRoom);
        wish.set_matchid(ofMatch);
        wish.set_dubo(1);
        room.receive(1, request);
        EXPECT_EQ(room.tableOf(poor) != nullptr, isLetIn);
    }
}
