// What players read when a request to the account service fails.
#include "base/text.h"
#include "core/i18n.h"
#include "ui/account/sign_in_screen.h"

namespace qm {

namespace {

using Texts = std::pair<std::string_view, std::string_view>;
constexpr Texts CODE_TEXTS[] = {
    {"INVALID_CREDENTIALS", "account.wrong_email_username_or_password"},
    {"EMAIL_ALREADY_REGISTERED", "account.email_already_registered"},
    {"USERNAME_ALREADY_TAKEN", "account.username_already_taken"},
    {"INVALID_USERNAME_FORMAT", "profile.name_chars"},
    {"WEAK_PASSWORD", "account.password_too_weak_use_longer"},
    {"INVALID_REQUEST", "account.check_data_you_entered"},
    {"LAST_CREDENTIAL", "account.you_cannot_remove_last_login"},
    {"SOCIAL_IDENTITY_CONFLICT", "account.google_account_already_belongs_another"},
    {"INSTALLATION_LIMIT_REACHED", "account.account_signed_too_many_devices_2"},
    {"INSTALLATION_CONFLICT", "account.device_could_not_be_registered"},
    {"INSTALLATION_REVOKED", "account.device_was_signed_out_sign"},
    {"UNAUTHENTICATED", "account.session_ended_sign_again"},
    {"RATE_LIMITED", "account.too_many_attempts_wait_moment"},
    {"OAUTH_FLOW_INVALID", "account.google_login_could_not_be"},
    {"FEATURE_DISABLED", "account.feature_not_available_server"},
    {"IDENTITY_NOT_FOUND", "account.login_method_no_longer_exists"},
    {"ACCOUNT_NOT_FOUND", "account.account_no_longer_exists"},
    {"INTERNAL_ERROR", "account.account_service_failed_try_again"},
    {"UNAVAILABLE", "account.account_service_failed_try_again"},
    {"STEAM_TICKET_INVALID", "account.steam_sign_in_failed"},
    {"STEAM_UNAVAILABLE", "account.steam_unavailable"},
    {"STEAM_NOT_CONFIGURED", "account.feature_not_available_server"},
};
constexpr Texts KIND_TEXTS[] = {
    {"not_sent", "account.account_service_not_reachable"},
    {"lost", "account.account_service_not_reachable"},
    {"invalid_json", "account.account_service_answered_something_unreadable"},
    {"invalid_response", "account.account_service_answered_something_unreadable"},
    {"oauth_failed", "account.google_login_failed"},
    {"oauth_expired", "account.google_login_took_too_long"},
    {"oauth_cancelled", "account.google_login_cancelled"},
};

template <size_t N>
std::string_view text_of(const Texts (&texts)[N], std::string_view wanted) {
  for (const auto& [name, key] : texts)
    if (name == wanted) return key;
  return "";
}

}  // namespace

std::string SignInScreen::message_for(const QKHttpResult& failure) {
  const std::string code = failure.error_code();
  for (const std::string_view key : {text_of(CODE_TEXTS, code), text_of(KIND_TEXTS, failure.error_kind)})
    if (!key.empty()) return tr(key);
  return tr("account.something_went_wrong_s", code.empty() ? std::to_string(failure.status) : code);
}

std::string SignInScreen::provider_label(std::string_view provider) {
  if (provider == "password") return tr("account.email_password");
  if (provider == "google" || provider == "stub") return "Google";
  std::vector<std::string> words = split(provider, "_", false);
  for (std::string& word : words) word = upper(cut(word, 0, 1)) + cut(word, 1);
  return join(words, " ");
}

}  // namespace qm
