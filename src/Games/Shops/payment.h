// What all places that sell something have in common: the mark of a currency, and payments with real money.

#pragma once

#include "assets/atlas/SwfSprite.h"

// Only the currency's own mark of "_金币", "_钻石" and "_元" stays in sight; any other word means real money.
void showCurrency(const Ref<SwfSprite>& sprite, const Text& currency);

// What the platform is told of every order: {"id", "player", "元", "type", "回调"}.
Ref<Map> paymentOrder(const Value& id, const Value& yuan, const Value& type);

// Hands the order to the platform. While the player pays, the back key is dead. `onEnd` gets whether the payment ended
// well; what was bought comes from the server. A failure is shown to the player, under `failure`.
// False without a platform, which the player is told, too.
bool pay(const Ref<Map>& order, const Text& failure, const Function& onEnd);
