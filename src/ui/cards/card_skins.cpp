/*
 * Resolves a card and its look to a skin folder, loads the manifest found there into a KitCard,
 * and supplies the pictures that the manifest asks for by token. Control runs from setup to
 * load_skin, which patches the manifest in memory for finishes and characters, and then to layout,
 * title, content and rarity. load_skin also marks the kit with its card. That mark is the link
 * between the two halves: art_for and refresh_art know a kit's card only from it, so it has to be
 * set before a token is resolved. Pictures that are missing when asked for are put into the layers
 * later, when their key is announced.
 */
#include "ui/cards/card_skins.h"

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "cardkit/card_kit.h"
#include "cardkit/kit_card.h"
#include "cardkit/kit_card_view.h"
#include "core/catalogue/rule_tables.h"
#include "core/i18n.h"
#include "core/player/board_skins.h"
#include "core/player/progression_data.h"
#include "core/presentation/card_moments.h"
#include "scene/viewport.h"
#include "ui/cards/art_store.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/mastery_emblem.h"
#include "ui/toolkit/font_installer.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

std::string CardSkins::skins_root(CardSkins::ROOT);

namespace {

// An overlay lies 0.2 above the art it covers; art without a depth of its own counts as 0.3, so
// its overlay lands at 0.5.
constexpr double OVERLAY_ABOVE = 0.2, USUAL_DEPTH = 0.3;
// character_manifest hides an element when either its type or its name is in these lists.
constexpr std::string_view HIDDEN_TYPES[] = {"ring", "text", "rank"},
                           HIDDEN_NAMES[] = {"Life ring", "Name", "Mastery emblem"};

// Only a leading slash marks a folder as absolute; anything else, the empty string included, goes
// through data_path.
std::string absolute(const std::string& folder) {
  return !folder.empty() && folder[0] == '/' ? folder : data_path(folder);
}
std::string manifest_in(const std::string& folder) { return absolute(folder) + "/" + std::string(CardKit::MANIFEST); }
bool has_manifest(const std::string& folder) { return file_exists(manifest_in(folder)); }
std::string variant_folder(std::string_view card_id, std::string_view variant) {
  return CardKit::variant_dir(CardSkins::skins_root, card_id, variant);
}

// The manifest when it has layers, else null
Json layered_manifest(const std::string& folder) {
  Json manifest = CardKit::read_manifest(folder);
  return manifest.is_object() && manifest.contains("layers") ? manifest : Json();
}

// Shallow: a member of `from` replaces the whole member of that name, and members it does not
// mention stay. A target that is not a record, such as the null that operator[] has just created,
// first becomes an empty record.
void merge(Json& into, const Json& from) {
  if (!into.is_object()) into = Json::object();
  for (const auto& member : from.items()) into[member.key()] = member.value();
}

// ---- Finishes ----

Json frame(const char* effect, double strength, const char* tint = nullptr) {
  // Without a tint the member is left out rather than set to null, so that merging keeps a tint
  // the skin already has.
  Json record = {{"effect", effect}, {"strength", strength}};
  if (tint) record["tint"] = tint;
  return record;
}
// As with the tint above, leaving out the gem members lets the skin's own survive the merge.
Json trim(const char* color, const char* gems = nullptr) {
  Json record = {{"trim", true}, {"trim_color", color}};
  if (gems) record["gems"] = true, record["gem_color"] = gems;
  return record;
}
// Makes the part of a layer that is laid over the art; dress_art adds name and depth. `soft` is
// written only above 0, so "cosmos" leaves it out.
Json overlay(const char* effect, const char* blend, double strength, double saturation, const char* mask,
             double soft = 0) {
  Json record = {
      {"fx",
       {{"effect", effect}, {"blend", blend}, {"strength", strength}, {"scale", 1.0}, {"saturation", saturation}}},
      {"mask_gen", {{"type", mask}}}};
  if (soft > 0) record["mask_gen"]["soft"] = soft;
  return record;
}

// Gives the changes of a finish by where they go: "frame" and "frame_style" into the manifest's
// records of those names, "art" into the existing art layers, and "layer" as a new layer above
// them. An unknown name gives an empty record, which changes nothing. Both records are static, so
// the returned reference stays valid.
const Json& finish_changes(std::string_view finish) {
  static const Json NONE = Json::object();
  static const Json ALL = {
      {"holo", {{"frame", frame("Holo", 1.0, "e8f4ff")}}},
      {"foil", {{"frame", frame("Foil", 1.0)}}},
      {"prism", {{"frame", frame("Prism", 1.0)}}},
      {"diamond_holo", {{"frame", frame("Glitter", 1.6, "7fe3ff")}, {"frame_style", trim("c8f4ff", "9fe8ff")}}},
      {"ember",
       {{"frame", frame("Fire", 1.0, "ff8a3d")},
        {"frame_style", trim("ff8a3d")},
        {"layer", overlay("Fire", "Add", 1.5, 1.0, "Vignette", 0.5)}}},
      {"frostbite",
       {{"frame", frame("Frost", 1.1, "bfeaff")},
        {"frame_style", trim("e6f7ff")},
        {"layer", overlay("Frost", "Screen", 2.0, 0.7, "Vignette", 0.6)}}},
      {"cosmos",
       {{"frame", frame("Stars", 1.2, "c4a6ff")},
        {"frame_style", trim("b48cff", "d9c4ff")},
        {"layer", overlay("Cosmos", "Screen", 2.2, 1.0, "Full")}}},
      {"golden_relief",
       {{"frame", frame("Gold", 1.1, "ffd36b")},
        {"frame_style", trim("ffe9a8")},
        {"art",
         {{"material",
           {{"on", true},
            {"relief", "Art"},
            {"relief_strength", 1.2},
            {"relief_soft", 0.35},
            {"metallic", 1.0},
            {"roughness", 0.3},
            {"specular", 0.9},
            {"tint", "e8b84a"},
            {"tint_amount", 0.85},
            {"rim", 0.35}}}}}}},
      {"mastery_shine", {{"frame", frame("Sunpillar", 1.3, "fff6d0")}, {"frame_style", trim("f2f2ff")}}},
      {"mastery_foil", {{"frame", frame("Foil", 1.2, "c9b6ff")}, {"frame_style", trim("c9b6ff")}}},
      {"mastery_gold",
       {{"frame", frame("Gold", 1.0, "ffc84d")},
        {"frame_style", {{"trim", true}, {"trim_color", "fff1b0"}, {"gems", true}}}}},
  };
  const Json* changes = find(ALL, finish);
  return changes ? *changes : NONE;
}

bool is_art_layer(const Json& layer) { return layer.is_object() && CardSkins::is_art_token(get_text(layer, "art")); }

void dress_art(Json& layers, const Json& art, const Json& extra) {
  // Runs from the last layer to the first, so that an insertion at i + 1 does not shift the layers
  // still to be visited.
  for (size_t i = layers.size(); i-- > 0;) {
    if (!is_art_layer(layers[i])) continue;
    // The members of `art` are records themselves and are merged one by one, so a "material" that
    // the layer already has keeps the values the finish does not name.
    for (const auto& part : art.items()) merge(layers[i][part.key()], part.value());
    // Neighbouring art layers share one overlay, above the last of them. With background at 1 and
    // character at 2, layer 2 gets the overlay at 3, and layer 1 is skipped because layer 2 is art
    // too.
    if (extra.empty() || (i + 1 < layers.size() && is_art_layer(layers[i + 1]))) continue;
    Json layer = {{"name", "Finish"}, {"depth", get_real(layers[i], "depth", USUAL_DEPTH) + OVERLAY_ABOVE}};
    merge(layer, extra);
    layers.insert(layers.begin() + static_cast<long>(i) + 1, std::move(layer));
  }
}

// Null when the kit has no mark yet; the callers then leave without doing anything.
CardRef card_on(const Node& node) { return node.mark<CardRef>(CardSkins::META_CARD, nullptr); }

}  // namespace

// ---- Preparing a card ----

bool CardSkins::setup(KitCard& kit, const FaceRequest& request, std::string_view layout) {
  ensure_palette();
  MasteryEmblem::ranks_loaded();
  // A variant in the request bypasses the look altogether.
  const std::string variant = request.variant.empty() ? variant_for(request.card, request.look) : request.variant;
  if (!load_skin(kit, request.card, variant)) return false;
  kit.set_layout(layout);
  kit.set_title(I18n::card_name(request.card->name));
  kit.set_card_content(content_for(request));
  // Comes after the skin is loaded, so a rarity known for the card has the last word over what the
  // load has set.
  apply_rarity(kit, request.card);
  return true;
}

void CardSkins::ensure_palette() {
  static bool done = false;
  // A static initialiser runs once, so the reset handler is registered a single time however often
  // this is called. A reset only clears `done`; the colors are built again at the next call.
  static const bool registered = (on_reset([] { done = false; }), true);
  (void)registered;
  if (std::exchange(done, true)) return;
  std::map<std::string, std::string, std::less<>> colors;
  for (Faction faction : CARD_FACTIONS)
    colors[std::string(text_of(faction))] = UITheme::faction_color(text_of(faction)).to_hex();
  // Not taken from CARD_FACTIONS like the others, but added under its own name.
  colors["equipment"] = UITheme::faction_color("equipment").to_hex();
  CardKit::set_element_colors(std::move(colors));
}

// ---- Skins and looks ----

std::string CardSkins::card_id(CardRef card) { return CardKit::slugify(ArtVariant::art_key(card)); }
std::string CardSkins::variant_for(CardRef card, const std::optional<Look>& look) {
  return CardLook::look_for(card, look ? &*look : nullptr).variant;
}
std::vector<std::string> CardSkins::variants_of(CardRef card) {
  return CardKit::list_variants(skins_root, card_id(card));
}

// Only the default variant counts: a card that has folders for other variants but no default
// manifest has no skin. An empty root means skins_root.
bool CardSkins::has_skin(std::string_view id, std::string_view root) {
  return !id.empty() &&
         has_manifest(CardKit::variant_dir(root.empty() ? std::string_view(skins_root) : root, id, DEFAULT_VARIANT));
}

// Tries the wanted variant, then the card's default, then the template. The template's manifest is
// not checked, so the result may be a folder without one. An empty id goes straight to the
// template.
std::string CardSkins::skin_dir(std::string_view id, std::string_view variant) {
  for (const std::string& folder : {variant_folder(id, variant), variant_folder(id, DEFAULT_VARIANT)})
    if (!id.empty() && has_manifest(folder)) return folder;
  return variant_folder(TEMPLATE_ID, DEFAULT_VARIANT);
}

std::string CardSkins::rarity_of(CardRef card, std::string_view variant) {
  // A variant without a manifest, such as a preset finish, takes the rarity of the card's default
  // skin.
  std::string folder = variant_folder(card_id(card), variant);
  if (!has_manifest(folder)) folder = variant_folder(card_id(card), DEFAULT_VARIANT);
  return get_text(parse_json(read_file(manifest_in(folder))), "rarity");  // its own, not that of its base
}

bool CardSkins::load_skin(KitCard& kit, CardRef card, std::string_view wanted) {
  ensure_art_resolver();
  // The missing mark shows that this kit is loaded for the first time. Without the test, a kit
  // that is reused for another card would be connected again at each load.
  if (!kit.has_mark(META_CARD)) ArtVariant::changed.connect(kit, [&kit] { kit.forget_art(); });
  // Set before the load, because art_for finds the card through this mark.
  kit.set_mark(META_CARD, card);
  const std::string id = card_id(card), variant = wanted.empty() ? variant_for(card) : std::string(wanted);
  // A look that this build does not know, from a rival's newer one, falls back to the usual look.
  const bool skinned = has_skin(id), authored = skinned && has_manifest(variant_folder(id, variant));
  // Example: "foil" on a card whose skin has only a default folder gives `authored` false, so the
  // default folder is loaded and the finish is laid over it. A card without any skin gets the same
  // on the template.
  const std::string folder = variant_folder(skinned ? id : TEMPLATE_ID, authored ? variant : DEFAULT_VARIANT);
  // A folder made for the card wins over a preset finish of the same name.
  const bool finished = is_finish(variant) && !authored, character = card->type == CardType::character;
  if (finished || character)
    if (Json manifest = layered_manifest(folder); !manifest.is_null()) {
      if (finished) manifest = with_finish(std::move(manifest), variant);
      if (character) manifest = character_manifest(std::move(manifest));
      // The changed manifest exists only in memory, so its folder is passed along with it.
      return kit.load_from_data(std::move(manifest), folder);
    }
  // Reached when there is nothing to change, and also when the manifest has no layers; the latter
  // is loaded as it stands, without finish or character changes.
  return kit.load_card(folder);
}

void CardSkins::apply_rarity(KitCard& kit, CardRef card) {
  // The card's own record comes first, then the progression data: the card's item if that is known
  // there, else the item of a module with its name.
  std::string own = card->raw ? get_text(*card->raw, "rarity") : "";
  if (own.empty() && !card->empty()) {
    const std::string item = ProgressionData::item_of(card), module = ProgressionData::module_item(card->name);
    own = ProgressionData::rarity_of(ProgressionData::has_item(item) ? item : module);
  }
  own = lower(own);
  // Compared in lower case but set in the kit's own spelling. If no name matches, the kit keeps
  // the rarity it has.
  for (std::string_view name : CardKit::RARITY_NAMES)
    if (lower(name) == own) return kit.set_rarity(name);
}

// ---- Finishes ----

bool CardSkins::is_finish(std::string_view variant) { return contains(PRESET_FINISHES, variant); }

Json CardSkins::with_finish(Json manifest, std::string_view finish) {
  const Json& changes = finish_changes(finish);
  const Json &art = get_record(changes, "art"), &layer = get_record(changes, "layer");
  // get_list only reads, while manifest["layers"] would create the member; the size test keeps a
  // manifest without layers as it is.
  if ((!art.empty() || !layer.empty()) && get_list(manifest, "layers").size() > 0)
    dress_art(manifest["layers"], art, layer);
  // A missing record is created here, and an existing one loses only the named members. With
  // "holo", a frame of effect "Foil" and strength 0.5 ends with "Holo", 1.0 and the tint e8f4ff,
  // and its other members stay.
  for (const char* part : {"frame", "frame_style"})
    if (const Json* change = find(changes, part)) merge(manifest[part], *change);
  return manifest;
}

Json CardSkins::character_manifest(Json manifest) {
  if (!get_list(manifest, "elements").empty()) {
    for (Json& element : manifest["elements"]) {
      if (!element.is_object()) continue;
      if (!contains(HIDDEN_TYPES, get_text(element, "type")) && !contains(HIDDEN_NAMES, get_text(element, "name")))
        continue;
      Json& layouts = element["layouts"];
      if (!layouts.is_object()) layouts = Json::object();
      // Only the full-art entry is changed, so the element stays visible in the other layouts
      // unless they hide it themselves.
      merge(layouts[std::string(LAYOUT_FULL_ART)], {{"visible", false}});
    }
  }
  return manifest;
}

// ---- Pictures ----

bool CardSkins::is_art_token(std::string_view text) {
  return text == CardKit::CARD_ART_TOKEN || text == BACKGROUND_TOKEN || text == CHARACTER_TOKEN;
}

// The whole picture in place of both layers. It is never fetched: a card that asks has the layers already.
static std::string whole_art_here(CardRef card) {
  // An empty path and a packed picture are returned at once. For other paths the store is asked
  // for its cached copy, and only while the default art variant is current; otherwise the answer
  // is empty.
  const std::string path = ArtVariant::path_for(card);
  if (path.empty() || ArtVariant::is_packed(path)) return path;
  const ArtStore* store = ArtVariant::current() == ArtVariant::DEFAULT_VARIANT ? ArtStore::shared() : nullptr;
  return store && store->enabled() ? store->cached_path(ArtVariant::picture_key(card)) : "";
}

std::string CardSkins::art_for(std::string_view token, KitCard& kit) {
  const CardRef card = card_on(kit);
  if (!card) return "";
  // Handled ahead of is_art_token, which does not know this token. No callback is registered for
  // it, in keeping with its never being fetched.
  if (token == "@card_art_here") return whole_art_here(card);
  const auto later = [&kit](const std::string& key) { refresh_art(kit, key); };
  if (token == CardKit::CARD_ART_TOKEN) {
    const std::string path = ArtVariant::art_path(card);
    // An empty path tells the kit that there is no picture yet; `later` then puts it in through
    // refresh_art. The kit is passed along as the receiver, since the callback holds a reference
    // to it.
    if (path.empty()) ArtVariant::when_ready(card, kit, later);
    return path;
  }
  if (!is_art_token(token)) return "";
  const std::string_view part = token == CHARACTER_TOKEN ? ArtVariant::PART_CHARACTER : ArtVariant::PART_BACKGROUND;
  const std::string path = ArtVariant::part_path(card, part);
  if (path.empty()) ArtVariant::when_part_ready(card, part, kit, later);
  return path;
}

void CardSkins::refresh_art(Node& node, const std::string& key) {
  auto* kit = dynamic_cast<KitCard*>(&node);
  // The answer may come when the kit has left the tree or shows another card, so tree, mark and
  // picture key are checked again here.
  const CardRef card = kit && kit->in_tree() ? card_on(*kit) : nullptr;
  if (!card) return;
  // The key is a picture key, optionally followed by the separator and a part. Without a
  // separator, substr(0, npos) takes the whole key and the part stays empty.
  const size_t mark = key.find(ArtVariant::PART_SEPARATOR);
  const std::string picture = key.substr(0, mark), part = mark == std::string::npos ? "" : key.substr(mark + 1);
  // Unequal counts mean that the layers do not have their materials yet, so there is nothing to
  // put a texture into.
  if (ArtVariant::picture_key(card) != picture || kit->layer_materials() != kit->layers().size()) return;
  const auto shows_it = [&](const std::string& token) {
    // A picture without parts also serves the background layer, but not the character layer.
    if (part.empty()) return token == CardKit::CARD_ART_TOKEN || token == BACKGROUND_TOKEN;
    return token == (part == ArtVariant::PART_CHARACTER ? CHARACTER_TOKEN : BACKGROUND_TOKEN);
  };
  for (size_t i = 0; i < kit->layers().size(); ++i)
    if (const std::string token = get_text(kit->layers()[i], "art"); shows_it(token))
      kit->set_layer_texture(i, "art", token);
  if (auto* view = kit->ancestor<KitCardView>()) view->refresh();
  // A viewport that never updates by itself would go on showing the old picture, so it is drawn
  // once more.
  if (auto* stage = kit->ancestor<Viewport>(); stage && stage->update_mode() == Viewport::Update::never)
    stage->draw_once();
}

void CardSkins::ensure_art_resolver() {
  // A resolver that is already set is kept.
  if (!CardKit::art_resolver) CardKit::art_resolver = art_for;
}

namespace {

// Looks the pictures up, which starts fetching missing ones, then reads a little in every second frame: the other
// frames belong to cards that can be seen already.
Task<> read_ahead(std::vector<CardRef> cards) {
  // `cards` is taken by value because the task goes on over many frames, long after warm_art has
  // returned and the caller's list may be gone.
  std::vector<std::string> paths;
  for (CardRef card : cards) {
    for (std::string_view part : {ArtVariant::PART_BACKGROUND, ArtVariant::PART_CHARACTER}) {
      const std::string path = ArtVariant::part_path(card, part);  // a picture without layers is all background
      // Cards can share a picture; listing it twice would count its bytes twice against the limit
      // below.
      if (!path.empty() && !contains(paths, path)) paths.push_back(path);
    }
    co_await next_frame();
  }
  size_t bytes = 0;
  for (const std::string& path : paths) {
    const TextureRef picture = CardKit::load_tex(path);
    if (!picture) continue;
    bytes += picture->bytes();
    // The sum includes the present picture, so the one that crosses the limit is looked up but not
    // prepared. With a limit of 100 and pictures of 40, two are prepared and the third ends the
    // task at 120.
    if (bytes > CardKit::most_picture_bytes()) co_return;  // more would only push out the first ones
    while (!picture->prepare(Texture::Pace::in_steps)) {
      co_await next_frame();
      co_await next_frame();
    }
  }
}

}  // namespace

void CardSkins::warm_art(Node& host, const std::vector<CardRef>& cards) { host.start(read_ahead(cards)); }

void CardSkins::trim_art_cache() {
  const std::string folder = ArtVariant::cache_folder();
  std::erase_if(CardKit::textures(), [&](const auto& entry) {
    // Entries may be keyed by a full path or by one that user_path has to resolve, so both forms
    // are compared. The added slash keeps a neighbour folder whose name merely begins the same
    // way.
    return starts_with(entry.first, folder + "/") || starts_with(user_path(entry.first), folder + "/");
  });
}

namespace {

// The stores of looks and moments ask here which variants a card has and which one the player chose.
const bool ANSWERED = [] {
  // Set during static initialisation, through the initialiser of ANSWERED.
  CardLook::authored_variants = [](const std::string& name) {
    return CardKit::list_variants(CardSkins::skins_root, CardKit::slugify(name));
  };
  CardMoments::chosen_variant = [](CardRef card) { return CardSkins::variant_for(card); };
  FontInstaller::card_fonts = CardKit::fonts;
  // An image counts as decodable when the result is not empty; the second argument is ignored.
  BoardSkins::decodes = [](std::string_view bytes, std::string_view) { return !Image::decode(bytes).empty(); };
  return true;
}();

}  // namespace

}  // namespace qm
