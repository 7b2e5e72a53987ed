// A real web server on this machine, in a folder of its own: with HTTP, with HTTPS, with HTTPS for clients with a
// certificate, and as a proxy.
#pragma once

#include "tests/free_port.h"
#include "tests/packages.h"
#include "tests/services/test_identity.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <signal.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace client {

// The constructor prepares the folder with certificates, users and programs, Start writes the
// settings and runs the server, and the destructor stops it and deletes the folder. Tests can add
// files with Write, and read what the server leaves with Read. Copying is forbidden because two
// objects would stop the same process and delete the same folder.
class Apache
{
public:
    Apache()
    {
        NeedPackage("apache2-bin");
        // mkdtemp replaces the X's in place, so the name must be a writable array.
        char name[] = "/tmp/apache-XXXXXX";
        mFolder = mkdtemp(name);
        // mkdtemp lets only the owner in. When the tests run as root, the server works as nobody
        // and must still reach its files.
        std::filesystem::permissions(mFolder, std::filesystem::perms(0755));
        // The settings name no separate key file, so this file has to hold the private key as
        // well.
        S_TestIdentity::OfServers().WriteCertificate(Path("server.pem"), true);
        S_TestIdentity::OfServers().WriteCertificate(Path("authority.pem"));
        Write("users", "anna:{SHA}5en6G6MezRroT3XKqkdPOmY/BfQ=\n");
        // The realm "shelf" is part of what is hashed in a digest entry, so it must stay equal to
        // the AuthName in WriteSettings.
        Write("digests", "anna:shelf:4f7a5f0a0103acccab63206b5cd72902\n");
        std::filesystem::create_directories(Path("www/cgi"));
        // Answers with the request's method and content type on one line and then its body. The
        // shell's $(cat) drops line feeds at the end of the body.
        WriteProgram("echo", "echo \"$REQUEST_METHOD $CONTENT_TYPE\"; body=$(cat); printf %s \"$body\"");
        WriteProgram("pieces", "cat \"$DOCUMENT_ROOT/long.txt\""); // the answer has no length
    }
    ~Apache()
    {
        // The test for a positive number matters: kill with -1 would signal every process that the
        // user may reach. Waiting comes before the deletion, so that the server no longer writes
        // into the folder.
        if (mProcess > 0 && kill(mProcess, SIGTERM) == 0)
            waitpid(mProcess, nullptr, 0);
        std::error_code ignored;
        // With an error code the deletion does not throw for file system errors, which in a
        // destructor would end the program.
        std::filesystem::remove_all(mFolder, ignored);
    }
    Apache(const Apache&) = delete;
    Apache& operator=(const Apache&) = delete;

    // The certificates of the allowed clients must be in "friends.pem" before the server starts.
    bool Start()
    {
        // Must come before the fork, because the new process reads this file as soon as it runs.
        WriteSettings();
        mProcess = fork();
        if (mProcess == 0) {
            setsid(); // the server ends its whole process group
            // Ends the server even if the test program dies without running the destructor.
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            execl("/usr/sbin/apache2", "apache2", "-f", Path("settings").c_str(), "-DFOREGROUND", nullptr);
            // Reached only if execl fails. _exit leaves out the exit handlers copied from the test
            // program, and the parent notices the end through waitpid.
            _exit(1);
        }
        // The server itself writes this file, under the name given as PidFile, so its appearance
        // shows that the start has got that far.
        while (!std::filesystem::exists(Path("pid"))) {
            // Anything but 0 means that the process has ended or cannot be waited for. Setting -1
            // keeps the destructor from signalling a number that may by then belong to another
            // process.
            if (waitpid(mProcess, nullptr, WNOHANG) != 0)
                return mProcess = -1, false;
            std::this_thread::sleep_for(std::chrono::milliseconds(25));
        }
        return true;
    }

    std::string Path(const std::string& name) const { return mFolder + "/" + name; }
    // The temporary stream is closed at the end of the statement, so the file is complete when the
    // call returns.
    void Write(const std::string& name, const std::string& text) const { std::ofstream(Path(name)) << text; }
    std::string Read(const std::string& name) const
    {
        // A file that cannot be opened gives an empty text, not an error.
        std::ifstream file(Path(name));
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // Chosen once when the object is made, so that tests can build their addresses before the
    // server runs.
    const int plain = FreePort(), secure = FreePort(), friendly = FreePort(), proxy = FreePort();

private:
    void WriteProgram(const std::string& name, const std::string& work) const
    {
        // A CGI program writes its own headers; the bare echo makes the blank line that ends them.
        // The server can only run the file if it is executable, hence the permissions.
        Write("www/cgi/" + name, "#!/bin/sh\necho 'Content-Type: text/plain'\necho\n" + work + "\n");
        std::filesystem::permissions(Path("www/cgi/" + name), std::filesystem::perms(0755));
    }

    void WriteSettings() const
    {
        std::ofstream file(Path("settings"));
        file << "ServerRoot " << mFolder
             << "\nServerName localhost\nPidFile pid\nErrorLog errors\nMutex file:" << mFolder << "\nStartServers 2\n";
        for (const char* module : {"mpm_prefork", "authn_core", "authn_file", "authz_core", "authz_user", "auth_basic",
                                   "auth_digest", "alias", "cgi", "deflate", "env", "filter", "headers", "proxy",
                                   "proxy_connect", "proxy_http", "setenvif", "socache_shmcb", "ssl"})
            file << "LoadModule " << module << "_module /usr/lib/apache2/modules/mod_" << module << ".so\n";
        // Only root can change to another user, and the server's workers should not stay root.
        if (geteuid() == 0)
            file << "User nobody\nGroup nogroup\n";
        for (const int port : {plain, secure, friendly, proxy})
            file << "Listen 127.0.0.1:" << port << "\n";
        // The kind serves both as the path and as the AuthType, so "basic" guards /basic with
        // Basic and "digest" guards /digest with Digest.
        const auto guard = [&](const char* kind, const char* users) {
            file << "<Location /" << kind << ">\nAuthType " << kind << "\nAuthName shelf\nAuthUserFile " << Path(users)
                 << "\nRequire valid-user\n</Location>\n";
        };
        // All these paths lead to the same folder, so one page can be fetched openly, with either
        // kind of login, or packed.
        file << "DocumentRoot " << Path("www") << "\nScriptAlias /cgi/ " << Path("www/cgi/") << "\nAlias /basic "
             << Path("www") << "\nAlias /digest " << Path("www") << "\nAlias /packed " << Path("www")
             << "\nRedirect /moved http://localhost:" << plain << "/page\n";
        guard("basic", "users");
        guard("digest", "digests");
        // Packs the answer, also for clients that did not ask for it.
        file << "<Location /packed>\nSetEnv force-gzip\nSetOutputFilter DEFLATE\n</Location>\n";
        const std::string tls = "SSLEngine on\nSSLCertificateFile " + Path("server.pem") + "\n";
        file << "<VirtualHost *:" << secure << ">\n" << tls << "</VirtualHost>\n";
        // Lets in only clients whose certificate is vouched for by friends.pem, and returns the
        // common name from it in X-Friend, where a test can see which certificate arrived.
        file << "<VirtualHost *:" << friendly << ">\n"
             << tls << "SSLCACertificateFile " << Path("friends.pem")
             << "\nSSLVerifyClient require\nHeader set X-Friend %{SSL_CLIENT_S_DN_CN}s\n</VirtualHost>\n";
        // The proxy asks for a login of its own, under another realm than the pages, and opens
        // tunnels only to the HTTPS port.
        file << "<VirtualHost *:" << proxy << ">\nProxyRequests On\nProxyVia On\nAllowCONNECT " << secure
             << "\n<Proxy *>\nAuthType Basic\nAuthName shop\nAuthUserFile " << Path("users")
             << "\nRequire valid-user\n</Proxy>\n</VirtualHost>\n";
    }

    std::string mFolder;
    pid_t mProcess = -1;
};

} // namespace client
