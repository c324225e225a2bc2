/*
 * Signs a player in without a server: Economy::send is replaced by a coroutine that looks up the
 * path in a static map, which outlives this call. A path without a record succeeds too, with a
 * default Json.
 */
#include "ui/menu/member.h"

#include <map>

#include "core/player/economy.h"

namespace qm {

void sign_in_member(Json collection, const char* missions) {
  static std::map<std::string, Json> records;
  records = {{"/game/collection", std::move(collection)}, {"/game/missions", parse_json(missions)}};
  Economy::signed_member_answer = [] { return true; };
  Economy::send = [](std::string, std::string path, Json) -> Task<QKHttpResult> {
    QKHttpResult result;
    result.transport_ok = true;
    result.status = 200;
    result.data = records[path];
    co_return result;
  };
  Economy::set_collection(records["/game/collection"]);
}

}  // namespace qm
