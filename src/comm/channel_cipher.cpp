/*
 * RC4 runs over package bytes in place, either on a copy of the keyed state or on the object's
 * own. A session key arrives as Base64, is decrypted with the deployment's channel key and then
 * goes through the same SetKey as the channel key itself.
 */
#include "comm/channel_cipher.h"

#include "base/process/deployment.h"
#include "base/text/base64.h"

namespace client {

namespace {

std::span<const uint8_t> BytesOf(const C_StringA& text)
{
    return {reinterpret_cast<const uint8_t*>(text.GetText()), static_cast<size_t>(text.GetLength())};
}

} // namespace

void C_RC4Crypt::Apply(std::span<uint8_t> bytes) const
{
    // The copy advances instead of mSession, so two calls in a row use the same part of the
    // keystream.
    if (mbKeyed)
        C_RC4Crypt(*this).ApplyOn(bytes);
}

void C_RC4Crypt::ApplyOn(std::span<uint8_t> bytes)
{
    if (mbKeyed)
        mSession.Apply(bytes.data(), static_cast<int64_t>(bytes.size()));
}

void C_RC4Crypt::SetKey(const C_StringA& key)
{
    mSession.SetKey(BytesOf(key));
    mbKeyed = true;
}

void C_RC4Crypt::SetSessionKey(const C_StringA& text)
{
    C_StringA wrapped;
    Base64DecodeLine(text.GetView(), wrapped);
    const C_StringA channelKey = GetDeploymentSetting(kChannelKey);
    // A key that was set earlier stays in force on this path.
    if (wrapped.GetByteLength() == 0 || channelKey.IsEmpty())
        return;
    Rc4 channel;
    channel.SetKey(BytesOf(channelKey));
    channel.Apply(wrapped.GetBytesForWrite(), wrapped.GetByteLength());
    // The key ends at the first zero byte.
    SetKey(C_StringA(wrapped.GetText()));
}

bool C_RC4Crypt::UseChannelKey()
{
    const C_StringA channelKey = GetDeploymentSetting(kChannelKey);
    if (channelKey.IsEmpty())
        return false;
    SetKey(channelKey);
    return true;
}

} // namespace client
