#pragma once

#include "server/world.h"

// The one book of an account's premium currency, for the game server and the billing server: balance, histories, and
// how much of it was bought. Nothing else changes them. The caller tells the client of the new balance, and sees to it
// that the world is saved before.

int paidCash(const Account& account);  // of the balance; the rest was given

void buyCash(Account& account, int count, const std::string& price, int platform, int date);
void giveCash(Account& account, int count, int date);
void spendCash(Account& account, int count, int date);  // first what was given; the balance must suffice
