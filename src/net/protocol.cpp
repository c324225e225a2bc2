#include "net/protocol.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "base/text.h"
#include "core/i18n.h"

namespace qm {

namespace {

// The members that each kind of message must have. Further members are kept.

enum class Type { none, whole, number, text, list, record, wholes, texts };
struct Required {
  std::string_view name;
  Type type = Type::none;
};
struct Row {
  std::string_view kind;
  std::array<Required, 3> fields = {};
};
constexpr Row SCHEMA[] = {
    {Protocol::HELLO, {{{"v", Type::whole}, {"token", Type::text}, {"deck", Type::texts}}}},
    {Protocol::QUEUE_LEAVE},
    {Protocol::ORDER, {{{"hand_index", Type::whole}, {"slot", Type::whole}, {"target_side", Type::whole}}}},
    {Protocol::CANCEL, {{{"order_index", Type::whole}}}},
    {Protocol::RETARGET, {{{"order_index", Type::whole}, {"slot", Type::whole}, {"target_side", Type::whole}}}},
    {Protocol::EVOLVE, {{{"slot", Type::whole}, {"route", Type::text}}}},
    {Protocol::ASSIGN, {{{"colors", Type::list}}}},
    {Protocol::LOCK},
    {Protocol::MULLIGAN, {{{"hand_indices", Type::wholes}}}},
    {Protocol::FORFEIT},
    {Protocol::READY, {{{"turn", Type::whole}}}},
    {Protocol::PLAYED, {{{"turn", Type::whole}}}},
    {Protocol::PONG},
    {Protocol::PING, {{{"every", Type::number}}}},
    {Protocol::QUEUED, {{{"position", Type::whole}, {"waited", Type::number}}}},
    {Protocol::ROOM_CODE, {{{"code", Type::text}, {"expires_in", Type::number}}}},
    {Protocol::QUEUE_TIMEOUT},
    {Protocol::QUEUE_LEFT},
    {Protocol::WELCOME, {{{"v", Type::whole}, {"player", Type::whole}}}},
    {Protocol::MATCH_START, {{{"player", Type::whole}, {"view", Type::record}}}},
    {Protocol::STATE, {{{"view", Type::record}}}},
    {Protocol::EVENTS, {{{"events", Type::list}, {"view", Type::record}}}},
    {Protocol::PLAY, {{{"turn", Type::whole}}}},
    {Protocol::GO, {{{"view", Type::record}, {"seconds_left", Type::number}}}},
    {Protocol::ERROR, {{{"code", Type::text}, {"text", Type::text}}}},
    {Protocol::GAME_OVER, {{{"winner", Type::whole}}}},
    {Protocol::RIVAL_STATUS, {{{"state", Type::text}, {"seconds_left", Type::number}}}},
};

const Row* row_of(std::string_view kind) {
  const auto row = std::find_if(std::begin(SCHEMA), std::end(SCHEMA), [&](const Row& r) { return r.kind == kind; });
  return row == std::end(SCHEMA) ? nullptr : row;
}

template <class Test>
bool all_of(const Json& list, Test&& test) {
  return list.is_array() && std::all_of(list.begin(), list.end(), test);
}

template <class Test>
bool all_members(const Json& record, size_t most, Test&& test) {
  if (!record.is_object() || record.size() > most) return false;
  const auto& members = record.get_ref<const Json::object_t&>();
  return std::all_of(members.begin(), members.end(), [&](const auto& m) { return test(Json(m.first), m.second); });
}

bool has_type(const Json& value, Type type) {
  switch (type) {
    case Type::whole: return value.is_number_integer();
    case Type::number: return value.is_number() && std::isfinite(value.get<double>());
    case Type::text: return value.is_string();
    case Type::list: return value.is_array();
    case Type::record: return value.is_object();
    case Type::wholes: return all_of(value, [](const Json& entry) { return entry.is_number_integer(); });
    case Type::texts: return all_of(value, [](const Json& entry) { return entry.is_string(); });
    case Type::none: break;
  }
  return false;
}

// Rules for single members. A missing member breaks none.

bool is_short(const Json& value, size_t most) {
  return value.is_string() && length(value.get_ref<const std::string&>()) <= most;
}
bool is_name(const Json& value) { return is_short(value, Protocol::MAX_NAME_LENGTH); }
bool are_names(const Json& list, size_t most) { return list.size() <= most && all_of(list, is_name); }
bool are_named_names(const Json& record, size_t most) {
  return all_members(record, most, [](const Json& name, const Json& value) { return is_name(name) && is_name(value); });
}
template <class Rule, class... Limit>
bool keeps(const Json& message, std::string_view member, Rule&& rule, Limit... limit) {
  const Json* value = find(message, member);
  return !value || rule(*value, limit...);
}

bool is_sound_hello(const Json& hello) {
  const Json mode = get_text(hello, "mode", Protocol::MODE_QUICK);
  const bool needs_code = mode == Protocol::MODE_JOIN || mode == Protocol::MODE_PVE;
  return is_short(hello["token"], Protocol::MAX_TOKEN_LENGTH) &&
         keeps(hello, "mode",
               [](const Json& value) {
                 return value.is_string() && contains(Protocol::MODES, value.get_ref<const std::string&>());
               }) &&
         keeps(hello, "code", is_short, Protocol::MAX_CODE_LENGTH) &&
         keeps(hello, "resume", [](const Json& value) { return value.is_boolean(); }) &&
         keeps(hello, "only_back", [](const Json& value) { return value.is_boolean(); }) &&
         keeps(hello, "client", is_short, MAX_VERSION_LENGTH) &&
         keeps(hello, "equipment", are_named_names, Protocol::MAX_EQUIPMENT) && keeps(hello, "character", is_name) &&
         keeps(hello, "reprisals", are_names, size_t{Characters::MAX_LIVES}) &&
         keeps(hello, "cosmetics", are_named_names, Protocol::MAX_COSMETICS) &&
         keeps(hello, "looks", [](const Json& value) { return value.is_object(); }) &&
         keeps(hello, "board_skin", is_name) && keeps(hello, "board", is_name) &&
         (!needs_code || !trim(get_text(hello, "code")).empty());
}

bool is_payment(const Json& payment) {
  return all_members(payment, Protocol::MAX_PAYMENT_COLORS,
                     [](const Json& name, const Json& points) { return is_name(name) && points.is_number_integer(); });
}

bool is_sound_order(const Json& order) {
  return keeps(order, "payment", is_payment) && keeps(order, "gain_colors", are_names, Protocol::MAX_GAIN_COLORS);
}

bool is_sound(const Json& message, std::string_view kind) {
  if (kind == Protocol::HELLO) return is_sound_hello(message);
  if (kind == Protocol::ORDER || kind == Protocol::RETARGET) return is_sound_order(message);
  if (kind == Protocol::EVOLVE) return message["route"] != "" && is_name(message["route"]) && is_sound_order(message);
  if (kind == Protocol::ASSIGN) return are_names(message["colors"], Protocol::MAX_ASSIGNED_COLORS);
  return true;
}

Json color_list(const GainColors& colors) {
  Json list = Json::array();
  for (EssenceKind color : colors) list.push_back(text_of(color));
  return list;
}
Json with_essence(Json message, const Payment& payment, const GainColors& gain_colors) {
  if (Json points = essence_record(payment.points); !points.empty()) message["payment"] = std::move(points);
  if (!gain_colors.empty()) message["gain_colors"] = color_list(gain_colors);
  return message;
}

}  // namespace

// Messages of the client

Json Protocol::hello(const Hello& fields) {
  Json message = {
      {"kind", HELLO}, {"v", VERSION}, {"client", game_version()}, {"token", fields.token}, {"deck", fields.deck}};
  if (fields.resume) message["resume"] = true;
  if (fields.only_back) message["only_back"] = true;
  if (fields.mode != MODE_QUICK) message["mode"] = fields.mode;
  if (!fields.code.empty()) message["code"] = fields.code;
  if (!fields.equipment.empty()) message["equipment"] = fields.equipment;
  if (fields.board != BoardLayout::DEFAULT_ID) message["board"] = fields.board;
  if (const WornCosmetics worn = Cosmetics::sanitize(fields.cosmetics.record()); worn != WornCosmetics())
    message["cosmetics"] = worn.record();
  if (Json looks = CardLook::shared_record(fields.looks); !looks.empty()) message["looks"] = std::move(looks);
  if (BoardSkins::shared(fields.board_skin) != BoardSkins::NONE) message["board_skin"] = fields.board_skin;
  if (fields.loadout != Loadout()) {
    message["character"] = fields.loadout.character;
    message["reprisals"] = fields.loadout.reprisals;
  }
  return message;
}

Json Protocol::order(int hand_index, int slot, int target_side, const Payment& payment, const GainColors& gain_colors) {
  return with_essence({{"kind", ORDER}, {"hand_index", hand_index}, {"slot", slot}, {"target_side", target_side}},
                      payment, gain_colors);
}
Json Protocol::retarget(int order_index, int slot, int target_side, const Payment& payment,
                        const GainColors& gain_colors) {
  return with_essence({{"kind", RETARGET}, {"order_index", order_index}, {"slot", slot}, {"target_side", target_side}},
                      payment, gain_colors);
}
Json Protocol::evolve(int slot, std::string_view route_id, const Payment& payment) {
  return with_essence({{"kind", EVOLVE}, {"slot", slot}, {"route", route_id}}, payment, {});
}
Json Protocol::assign(const GainColors& colors) { return {{"kind", ASSIGN}, {"colors", color_list(colors)}}; }

// Messages of the server

Json Protocol::welcome(int seat) {
  return {{"kind", WELCOME}, {"v", VERSION}, {"player", seat}, {"balance_version", balance_version()}};
}
Json Protocol::match_start(int seat, Json view) {
  return {{"kind", MATCH_START}, {"player", seat}, {"view", std::move(view)}, {"balance_version", balance_version()}};
}
Json Protocol::resync(int seat, Json view, double seconds_left, int barrier_turn, bool locked) {
  Json message = match_start(seat, std::move(view));
  message["resume"] = true;
  message["seconds_left"] = seconds_left;
  message["locked"] = locked;
  message["barrier_turn"] = barrier_turn;
  return message;
}
Json Protocol::events(Json events, Json view, int turn) {
  Json message = {{"kind", EVENTS}, {"events", std::move(events)}, {"view", std::move(view)}};
  if (turn >= 0) message["turn"] = turn;
  return message;
}
Json Protocol::error(std::string_view code, std::string_view text_key) {
  I18n::setup();
  return {{"kind", ERROR}, {"code", code}, {"text", tr(text_key)}};
}

// Reading

Json Protocol::_read(std::string_view text) {
  const Json refused = Json::object();
  if (text.size() > MAX_MESSAGE_BYTES && length(text) > MAX_MESSAGE_BYTES) return refused;
  if (trim(text).empty()) return refused;
  Json message = restore_ints(parse_json(text));
  const Json* kind = find(message, "kind");
  const Row* row = kind && kind->is_string() ? row_of(kind->get_ref<const std::string&>()) : nullptr;
  if (!row) return refused;
  for (const Required& field : row->fields) {
    if (field.type == Type::none) continue;
    const Json* value = find(message, field.name);
    if (!value || !has_type(*value, field.type)) return refused;
  }
  return is_sound(message, row->kind) ? message : refused;
}

Json Protocol::decode(std::string_view text) {
  Json message = _read(text);
  if (get_text(message, "kind") == EVENTS && !_unpack_snapshots(message["events"])) return Json::object();
  return message;
}

Json Protocol::decode_request(std::string_view text) {
  Json message = _read(text);
  return is_client_kind(get_text(message, "kind")) ? message : Json::object();
}

std::string Protocol::encode(const Json& message) {
  const std::string kind = get_text(message, "kind");
  if (!row_of(kind)) return {};
  const Json* events = find(message, "events");
  if (kind != EVENTS || !events || !events->is_array()) return write_json(message);

  const auto with = [&](Json list) {
    Json changed = message;
    changed["events"] = std::move(list);
    return write_json(changed);
  };
  if (std::string text = with(_pack_snapshots(*events)); _readable(text)) return text;
  QM_WARN(fill("a turn of %d events does not fit with its snapshots: sending the last one", {events->size()}));
  if (std::string text = with(_pack_snapshots(_last_snapshot_only(*events, true))); _readable(text)) return text;
  return with(_last_snapshot_only(*events, false));
}

}  // namespace qm
