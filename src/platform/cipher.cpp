/*
 * Enciphers and deciphers whole strings in memory with OpenSSL's AES-GCM, and draws random bytes.
 * Sealing draws a new nonce for each text and puts it in front, so unsealing needs nothing but the
 * key and the sealed bytes. Both directions set up their cipher through one helper, whose empty
 * context means failure: sealing then throws, while unsealing returns nothing.
 */
#include "platform/cipher.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

namespace platform {

namespace {

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* bytesOf(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* bytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

// OpenSSL takes key and nonce as bare pointers and reads as many bytes as the cipher wants, so the
// key's length is checked before it sees them.
Context begin(std::string_view key, std::string_view nonce, bool seals) {
  Context context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  if (!isCipherKey(key) || !context ||
      !EVP_CipherInit_ex(context.get(), key.size() == 16 ? EVP_aes_128_gcm() : EVP_aes_256_gcm(), nullptr, bytesOf(key),
                         bytesOf(nonce), seals))
    context.reset();
  return context;
}

}  // namespace

bool isCipherKey(std::string_view key) { return key.size() == 16 || key.size() == 32; }

std::string seal(std::string_view key, std::string_view clear) {
  const std::string nonce = randomBytes(SEALED_NONCE);
  const Context context = begin(key, nonce, true);
  std::string text(clear.size(), '\0'), tag(SEALED_TAG, '\0');
  int written = 0;
  if (!context || !EVP_EncryptUpdate(context.get(), bytesOf(text), &written, bytesOf(clear), int(clear.size())) ||
      !EVP_EncryptFinal_ex(context.get(), bytesOf(text) + written, &written) ||
      !EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, SEALED_TAG, tag.data()))
    throw std::runtime_error("A text could not be enciphered");
  return nonce + text + tag;
}

std::optional<std::string> unseal(std::string_view key, std::string_view sealed) {
  // Without this check the subtraction below would wrap. 28 bytes are an empty text; of 33, the
  // text is the 5 from offset 12.
  if (sealed.size() < SEALED_NONCE + SEALED_TAG) return std::nullopt;
  const Context context = begin(key, sealed.substr(0, SEALED_NONCE), false);
  std::string tag(sealed.substr(sealed.size() - SEALED_TAG));
  const std::string_view text = sealed.substr(SEALED_NONCE, sealed.size() - SEALED_NONCE - SEALED_TAG);
  std::string clear(text.size(), '\0');
  int written = 0;
  // The final step compares the tag, so the tag must be set before it; until it succeeds, the
  // deciphered bytes are unproven and stay here.
  if (!context || !EVP_DecryptUpdate(context.get(), bytesOf(clear), &written, bytesOf(text), int(text.size())) ||
      !EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, SEALED_TAG, tag.data()) ||
      EVP_DecryptFinal_ex(context.get(), bytesOf(clear) + written, &written) <= 0)
    return std::nullopt;
  return clear;
}

std::string randomBytes(std::size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(bytesOf(bytes), int(count)) != 1) throw std::runtime_error("The system gives no random numbers");
  return bytes;
}

}  // namespace platform
