// What can happen in a match. Events hold the enum value; messages, documents and scripts hold its text.
#pragma once

#include "core/catalogue/vocab.h"

namespace qm {

QM_OPEN_WORDS(EventKind, none, barrier, base_damage, base_hit, breach, buff, burn, charge, clash, cleanse, consume,
              contract, crystal, death, death_hit, debuff, deploy, destroy, discard, discharge, draw, energy, essence,
              essence_held, essence_reveal, evolve, fatigue, game_over, given, guard, heal, heal_base, hire, hit,
              install, invalid, lane_arm, life_lost, moon_phase, moon_wake, mulligan, next_mana, objective,
              objective_progress, order_reveal, plunder, poison, push, reborn, recoil, reflect, reprisal, return_hand,
              reveal, rift, setup, shield, spell, spell_hit, status, status_blocked, stealth_end, stunned, summon, sync,
              turn, window)

}  // namespace qm
