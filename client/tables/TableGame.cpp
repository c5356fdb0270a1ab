/*
 * Looks up a text under the game's name, through the shared director.
 */
#include "tables/TableGame.h"

#include "framework/QELDirector.h"

std::string TableGame::text(const std::string& key) const {
    return qel::QELDirector::getInstance()->getResource(name, key);
}
