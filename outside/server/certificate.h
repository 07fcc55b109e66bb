#pragma once

/// The exchange server's own certificate, for 127.0.0.1 and "localhost". A client trusts it when its `CaFile` names it.
namespace certificate {

inline constexpr char file[] = "office/server.crt";
inline constexpr char key_file[] = "office/server.key";

/// Makes both files unless they exist, and names the certificate in `CaFile` unless that names another.
bool provide();

} // namespace certificate
