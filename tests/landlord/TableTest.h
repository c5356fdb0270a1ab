// A landlord table as a player has it: the real scene, the hall's real room at the other end of a WebSocket, and
// fingers that touch what is on the screen.
#pragma once

#include "engine/ui/Menu.h"
#include "engine/ui/Widget.h"
#include "hall/landlord/Service.h"
#include "landlord/sprites/CardSprite.h"
#include "landlord/sprites/SmallCards.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/GameScene.h"
#include "landlord/table/OwnHand.h"
#include "support/AtTable.h"
#include "tables/CardFace.h"

class TableTest : public AtTable<hall::landlord::Service> {
public:
    static constexpr int NormalZone = 101;
    static constexpr int MatchZone = 108;
    static constexpr int FriendZone = 109;
    static constexpr int WildcardZone = 201;

protected:
    TableTest()
        : AtTable(&hall::Server::landlord) {
        for (const char* sheet : {"common", "icons", "levels", "titles", "emotes", "cards"})
            engine::spriteFrames().addSheet("ui/" + std::string(sheet) + ".plist");
    }

    // A new guest in front of a table, with the start button to press.
    void openTable(int zone, engine::Size pixels = {1334, 750}) {
        openWindow(pixels);
        signIn();
        loadGameData();
        enterTable(zone);
    }
    void enterTable(int zone, int friendRoom = -1, int match = -1) {
        Zone* record = session()->getZone(zone);
        ASSERT_TRUE(record);
        const std::string room = "ws" + server.url().substr(4) + "/room/landlord";
        engine::director().runScene(GameScene::scene(record, friendRoom, room, match));
        ASSERT_TRUE(passHere([this] { return table() != nullptr; }));
    }

    // A round as the room tells it, of which one sees the end: the player, the next one and the previous one have won
    // or lost so much.
    void tellRound(const std::array<int, Round::Seats>& changes, const std::string& next = "小明",
                   const std::string& previous = "阿福") {
        const auto seatAt = [&](int place) { return (table()->m_iPosition + place) % Round::Seats; };
        for (int place = 1; place < Round::Seats; ++place) {
            protocol::RPlayerJoin other;
            other.set_positionid(seatAt(place));
            other.set_userid(700 + place);
            other.set_nickname(place == 1 ? next : previous);
            other.set_levelname("富农");
            other.set_score(2'000'000);
            table()->onPlayerEnter(other);
        }
        protocol::RBeginCardResult deal;
        for (int card = 1; card <= Round::DealtCards; ++card)
            deal.add_cards(card);
        table()->onBeginGame(deal);
        table()->finishDeal();

        using Entry = protocol::RCardEndResult::RScoreEnd;
        const auto most = std::ranges::max_element(changes, {}, [](int change) { return std::abs(change); });
        protocol::RCardEndResult end;
        end.set_dzpos(seatAt(int(most - changes.begin())));
        table()->m_iDizhuPosition = end.dzpos();
        table()->showRoles(false);
        for (int place = 0; place < Round::Seats; ++place) {
            const int change = changes[std::size_t(place)];
            Entry& entry = *end.add_scoreend();
            entry.set_positionid(seatAt(place));
            entry.set_score(change);
            if (entry.positionid() == end.dzpos())
                entry.set_wintype(change > 0 ? Entry::DIZHU_WIN : Entry::DIZHU_LOSE);
            else
                entry.set_wintype(change > 0 ? Entry::NONGMIN_WIN : Entry::NONGMIN_LOSE);
        }
        table()->onEndGame(end);
    }
    // The amounts that are seen, each with the name that belongs to it.
    std::vector<std::string> amounts() const {
        std::vector<std::string> amounts;
        for (const auto& part : table()->children()) {
            const auto* amount = engine::as<engine::Label>(part.get());
            if (!amount || part->name() != Amounts::Amount || !part->isVisibleInTree()) continue;
            const auto* player = engine::as<engine::Label>(part->childByName(Amounts::Player));
            if (!player) player = table()->childByTag<engine::Label>(tag::OwnName);
            amounts.push_back((player->isVisible() ? player->text() : "(nobody)") + ' ' + amount->text());
        }
        return amounts;
    }

    BaseGameLayer* table() const {
        const engine::Scene* scene = engine::director().runningScene();
        if (!scene || scene->children().empty()) return nullptr;
        const auto* game = engine::as<GameScene>(scene->children()[0]);
        return game ? game->table() : nullptr;
    }

    engine::MenuItem* button(int tag) const {
        auto* item = table() ? table()->m_pButtonMenu->childByTag<engine::MenuItem>(tag) : nullptr;
        return item && item->isVisibleInTree() ? item : nullptr;
    }
    // What lies golden in the fan of that tag: wildcards.
    std::vector<int> golden(int fanTag) const {
        std::vector<int> cards;
        const auto* fan = table()->childByTag<CardShowSprite>(fanTag);
        for (int i = 0; fan && i < int(fan->childCount()); ++i)
            if (const auto* card = engine::as<SmallCardSprite>(fan->children()[std::size_t(i)].get()))
                if (card->childByTag(CardFace::GroundTag)) cards.push_back(card->card());
        return cards;
    }
    bool press(int tag) {
        engine::MenuItem* item = button(tag);
        if (!item) return false;
        tap(item);
        return true;
    }
};
