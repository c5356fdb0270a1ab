// The banner of the settlement. It comes down over the table and goes by itself.
#pragma once

#include "engine/scene/Scene.h"

// How the own player has come out of a round.
enum EBalanceType {
    BALANCE_DIZHU_WIN = 0,
    BALANCE_DIZHU_LOSE = 1,
    BALANCE_NONGMIN_WIN = 2,
    BALANCE_NONGMIN_LOSE = 3,
};

inline bool isWin(EBalanceType type) { return type == BALANCE_DIZHU_WIN || type == BALANCE_NONGMIN_WIN; }

class BalanceAnimLayer : public engine::Layer {
public:
    static BalanceAnimLayer* create(EBalanceType type) { return engine::make<BalanceAnimLayer>(type); }
    explicit BalanceAnimLayer(EBalanceType type)
        : m_eType(type) {}
    void onEnter() override;

private:
    const EBalanceType m_eType;
};
