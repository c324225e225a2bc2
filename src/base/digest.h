// Digests of texts, and random bytes that nobody can predict.
#pragma once

#include <string>
#include <string_view>

namespace qm {

std::string md5(std::string_view data);     // lower-case hex
std::string sha256(std::string_view data);  // lower-case hex
std::string random_bytes(size_t count);     // fit for secrets
std::string to_hex(std::string_view bytes);

}  // namespace qm
