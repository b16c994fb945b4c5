/*
 * Encrypts secrets with AES-256 in GCM under a key file of the user, and decrypts them. seal()
 * makes the key file when there is none, while unseal() only reads it. A sealed text is the Base64
 * of nonce, ciphertext and tag, in this order. The purpose is authenticated but not stored, so
 * both calls need the same one. Each failure gives nothing, without a reason.
 */
#include "designer/databases/password_seal.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <memory>

#include "platform/files.h"

namespace designer {
namespace {

constexpr int kKeyBytes = 32, kNonceBytes = 12, kTagBytes = 16;
constexpr auto kBase64 = QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

Cipher makeCipher() {
    return {EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free};
}

unsigned char* bytes(QByteArray& data, int at = 0) {
    return reinterpret_cast<unsigned char*>(data.data()) + at;
}
const unsigned char* bytes(const QByteArray& data) {
    return reinterpret_cast<const unsigned char*>(data.constData());
}

std::optional<QByteArray> readKey(const QString& path) {
    QFile file(path);
    // Who made the key can open what it seals.
    const uint owner = QFileInfo(file).ownerId();
    if ((owner != geteuid() && owner != 0) || !file.open(QIODevice::ReadOnly)) return std::nullopt;
    // One byte more than a key has, so that a longer file is noticed and refused as a shorter one
    // is.
    QByteArray key = file.read(kKeyBytes + 1);
    if (key.size() != kKeyBytes) return std::nullopt;
    return key;
}

// Written under another name first: two designers that begin at once end with the same key.
void makeKey(const QString& path) {
    QByteArray key(kKeyBytes, '\0');
    if (RAND_bytes(bytes(key), kKeyBytes) != 1) return;
    const QByteArray final = QFile::encodeName(path);
    QByteArray temporary = final + ".XXXXXX";
    const int file = mkstemp(temporary.data());  // mode 0600
    if (file < 0) return;
    // On the disk before it gets its final name: a crash cannot leave an empty key there. A short
    // write counts as a failure.
    const bool written = write(file, key.constData(), kKeyBytes) == kKeyBytes && fsync(file) == 0;
    close(file);
    // Fails when there is a key already, which stays.
    if (written && link(temporary.constData(), final.constData()) != 0 && errno != EEXIST)
        rename(temporary.constData(), final.constData());
    // After link() this is a second name of the same file; after rename() it is gone already and
    // the call does nothing.
    unlink(temporary.constData());
}

std::optional<QByteArray> userKey(bool make) {
    const QString folder =
        QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/oxelreport";
    const QString path = folder + "/passwords.key";
    if (make && !platform::fileExists(path.toStdString())) {
        QDir().mkpath(folder);
        makeKey(path);
    }
    // Read from the file even when it was just made, since another process may have been first and
    // its key is the one that stays.
    return readKey(path);
}

}  // namespace

std::optional<QByteArray> seal(const QByteArray& secret, const QByteArray& purpose) {
    const auto key = userKey(true);
    const Cipher cipher = makeCipher();
    // A secret of 8 bytes takes 12 + 8 + 16 = 36 bytes, or 48 characters in Base64.
    QByteArray sealed(kNonceBytes + secret.size() + kTagBytes, '\0');
    int length = 0;
    // A new nonce for each secret, as GCM fails when one is used twice with the same key. The
    // purpose goes in first, without an output, and the tag can be fetched only after the final
    // step.
    if (!key || !cipher || RAND_bytes(bytes(sealed), kNonceBytes) != 1 ||
        EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytes(*key),
                           bytes(sealed, 0)) != 1 ||
        EVP_EncryptUpdate(cipher.get(), nullptr, &length, bytes(purpose),
                          static_cast<int>(purpose.size())) != 1 ||
        EVP_EncryptUpdate(cipher.get(), bytes(sealed, kNonceBytes), &length, bytes(secret),
                          static_cast<int>(secret.size())) != 1 ||
        EVP_EncryptFinal_ex(cipher.get(), bytes(sealed, kNonceBytes + length), &length) != 1 ||
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, kTagBytes,
                            bytes(sealed, static_cast<int>(sealed.size()) - kTagBytes)) != 1)
        return std::nullopt;
    return sealed.toBase64(kBase64);
}

std::optional<QByteArray> unseal(const QByteArray& text, const QByteArray& purpose) {
    QByteArray sealed = QByteArray::fromBase64(text, kBase64);
    // Negative for a text too short to hold nonce and tag; 0 is a sealed empty secret.
    const int size = static_cast<int>(sealed.size()) - kNonceBytes - kTagBytes;
    const auto key = userKey(false);
    const Cipher cipher = makeCipher();
    if (size < 0 || !key || !cipher) return std::nullopt;
    QByteArray secret(size, '\0');
    int length = 0;
    // The final step compares the tag, which has to be set before it. Until then the decrypted
    // bytes are unproven, so they are returned only at the end.
    if (EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytes(*key),
                           bytes(sealed, 0)) != 1 ||
        EVP_DecryptUpdate(cipher.get(), nullptr, &length, bytes(purpose),
                          static_cast<int>(purpose.size())) != 1 ||
        EVP_DecryptUpdate(cipher.get(), bytes(secret), &length, bytes(sealed, kNonceBytes), size) !=
            1 ||
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, kTagBytes,
                            bytes(sealed, kNonceBytes + size)) != 1 ||
        EVP_DecryptFinal_ex(cipher.get(), bytes(secret, length), &length) != 1)
        return std::nullopt;
    return secret;
}

}  // namespace designer
