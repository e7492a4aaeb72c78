/*
 * Runs requests side by side on one curl multi handle, which moves on only in poll(). start()
 * makes an Entry, to which curl keeps a pointer, and gives the caller a Handle that refers to it
 * weakly. Closing the Handle only marks the Entry, and a later poll() destroys it. loadWhole()
 * shares none of this state: it blocks its thread until its own transfer ends.
 */
#include "device/http_transfers.h"

#include "device/device.h"

#include <curl/curl.h>

#include <algorithm>

// Writes blanks and Chinese characters as codes, since a request can only hold plain ones.
static std::string encodeAddress(const std::string& address)
{
    // An address that can't be parsed, such as one without a scheme, stays as it was given.
    CURLU* const parts = curl_url();
    char* encoded = nullptr;
    std::string result = address;
    if (curl_url_set(parts, CURLUPART_URL, address.c_str(), CURLU_URLENCODE | CURLU_ALLOW_SPACE) == CURLUE_OK
        && curl_url_get(parts, CURLUPART_URL, &encoded, 0) == CURLUE_OK)
        result = encoded;
    if (address.ends_with('?') && !result.ends_with('?')) // Servers may expect a question mark that nothing follows.
        result += '?';
    curl_free(encoded);
    curl_url_cleanup(parts);
    return result;
}

// One transfer with its curl handle. Curl holds pointers to the object itself and to its error
// buffer, so it must keep its place in memory until the handle is cleaned up.
class HttpTransfers::Entry {
public:
    Entry(HttpRequest given, CURLM* multi, double now)
        : request(std::move(given)),
          m_multi(multi),
          m_curl(curl_easy_init()),
          m_lastByte(now)
    {
        set(CURLOPT_URL, encodeAddress(request.address).c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 10L);
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_ERRORBUFFER, m_error);
        set(CURLOPT_PRIVATE, this);
        set(CURLOPT_WRITEDATA, this);
        set(
            CURLOPT_WRITEFUNCTION, +[](const char* bytes, std::size_t, std::size_t length, Entry* entry) {
                // Any count but the full length makes curl break off the transfer with a write
                // error.
                return entry->take({ bytes, length }) ? length : 0;
            });
        // Curl doesn't copy the body given as CURLOPT_POSTFIELDS, so request.body must stay
        // unchanged as long as the transfer runs.
        if (request.isPost) {
            m_headers = curl_slist_append(m_headers, ("Content-Type: " + request.contentType).c_str());
            m_headers = curl_slist_append(m_headers, "Expect:"); // A large body would else wait for an answer first.
            set(CURLOPT_HTTPHEADER, m_headers);
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
            set(CURLOPT_POSTFIELDS, request.body.data());
        }
        curl_multi_add_handle(m_multi, m_curl);
    }

    ~Entry()
    {
        // The handle has to leave the multi handle before its cleanup, and the header list must
        // outlive its use by the handle.
        curl_multi_remove_handle(m_multi, m_curl);
        curl_easy_cleanup(m_curl);
        curl_slist_free_all(m_headers);
    }

    // Frees the callbacks with all that they hold, but not the curl handle: this may be called
    // from a callback while poll() is still going through the entries.
    void close()
    {
        isClosed = true;
        request.onProgress = nullptr;
        request.onDone = nullptr;
        request.onFailure = nullptr;
    }

    void watch(Device& device)
    {
        // Bytes in both directions count as a sign of life, so a long upload isn't taken for
        // silence. Before the first byte, silence is measured from the creation of the entry.
        const double bytes = static_cast<double>(get(CURLINFO_SIZE_DOWNLOAD_T) + get(CURLINFO_SIZE_UPLOAD_T));
        if (std::exchange(m_bytes, bytes) != bytes)
            m_lastByte = device.runningTime();
        else if (device.runningTime() - m_lastByte > request.silence)
            return fail(device, "no answer");
        // Tells of progress only when the body has grown. Curl gives -1 for an unknown length,
        // which becomes 0: 500 bytes of such an answer are reported as 500 of 0.
        if (const std::size_t loaded = m_body.size(); std::exchange(m_reported, loaded) != loaded)
            device.tell(request.onProgress, static_cast<double>(loaded),
                std::max(0.0, static_cast<double>(get(CURLINFO_CONTENT_LENGTH_DOWNLOAD_T))));
    }

    void finish(Device& device, CURLcode result)
    {
        long status = 0;
        curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
        // Asked before the result, which would only speak of a failed write.
        if (m_isTooLong)
            return fail(device, "the answer is too long");
        if (result != CURLE_OK)
            return fail(device, *m_error ? m_error : curl_easy_strerror(result));
        // For curl a 404 is a transfer that went well, so the status needs a check of its own.
        if (status < 200 || status > 299)
            return fail(device, "status " + std::to_string(status));
        // Taken out before close() drops it. The entry already counts as closed while the callback
        // runs, so closing the Handle in there changes nothing.
        const auto callback = std::move(request.onDone);
        close();
        if (callback)
            device.guard([&] { callback(std::move(m_body)); });
    }

    HttpRequest request;
    bool isClosed = false;

private:
    template <class Option>
    void set(CURLoption name, Option value)
    {
        curl_easy_setopt(m_curl, name, value);
    }

    curl_off_t get(CURLINFO name) const
    {
        curl_off_t value = 0;
        curl_easy_getinfo(m_curl, name, &value);
        return value;
    }

    bool take(std::string_view bytes)
    {
        // m_body never grows beyond `longest`, so the difference can't wrap around. With a limit
        // of 10 and 8 bytes held, a part of 3 is refused as a whole, since 3 > 2.
        m_isTooLong = bytes.size() > request.longest - m_body.size();
        if (!m_isTooLong)
            m_body += bytes;
        return !m_isTooLong;
    }

    void fail(Device& device, const std::string& reason)
    {
        const auto callback = std::move(request.onFailure);
        close();
        device.tell(callback, "Can't load " + request.address + ": " + reason);
    }

    CURLM* m_multi;
    CURL* m_curl;
    curl_slist* m_headers = nullptr;
    char m_error[CURL_ERROR_SIZE] = "";
    std::string m_body;
    bool m_isTooLong = false;
    std::size_t m_reported = 0;
    double m_bytes = 0;
    // The running time at which m_bytes last changed.
    double m_lastByte;
};

class HttpTransfers::Handle final : public Transfer {
public:
    explicit Handle(const std::shared_ptr<Entry>& entry) : m_entry(entry) { }
    // Destroying the Handle cancels the transfer without a callback, so the caller must keep it
    // until the answer has come.
    ~Handle() override { Handle::close(); }
    void close() override
    {
        if (const auto entry = m_entry.lock())
            entry->close();
    }

private:
    std::weak_ptr<Entry> m_entry;
};

HttpTransfers::HttpTransfers(Device& device) : m_device(device), m_multi(curl_multi_init()) { }

HttpTransfers::~HttpTransfers()
{
    // Each entry takes its handle out of m_multi when it is destroyed, so m_multi must still exist
    // here.
    m_entries.clear();
    curl_multi_cleanup(m_multi);
}

std::optional<std::string> HttpTransfers::loadWhole(const std::string& address, const std::function<bool()>& isWanted)
{
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), curl_easy_cleanup);
    std::string bytes;
    curl_easy_setopt(curl.get(), CURLOPT_URL, encodeAddress(address).c_str());
    curl_easy_setopt(curl.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl.get(), CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl.get(), CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_MAXREDIRS, 10L);
    // Makes a status of 400 or more a failure, since nothing here looks at the status.
    curl_easy_setopt(curl.get(), CURLOPT_FAILONERROR, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    // Gives up after 30 seconds at less than one byte a second; watch() doesn't see this transfer.
    curl_easy_setopt(curl.get(), CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_LOW_SPEED_TIME, 30L);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &bytes);
    curl_easy_setopt(
        curl.get(), CURLOPT_WRITEFUNCTION, +[](const char* part, std::size_t, std::size_t size, std::string* bytes) {
            if (size > HttpRequest().longest - bytes->size())
                return std::size_t(0);
            bytes->append(part, size);
            return size;
        });
    curl_easy_setopt(curl.get(), CURLOPT_NOPROGRESS, 0L);
    // Only a pointer is passed. It stays valid because curl_easy_perform returns before the
    // caller's function can go.
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFODATA, &isWanted);
    curl_easy_setopt(
        curl.get(), CURLOPT_XFERINFOFUNCTION,
        +[](const std::function<bool()>* isWanted, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
            // Anything but 0 aborts the transfer. Curl asks again and again, also while no data
            // comes, on the thread that called loadWhole().
            return (*isWanted)() ? 0 : 1;
        });
    return curl_easy_perform(curl.get()) == CURLE_OK ? std::optional(bytes) : std::nullopt;
}

std::unique_ptr<Transfer> HttpTransfers::start(HttpRequest request)
{
    m_entries.push_back(std::make_shared<Entry>(std::move(request), m_multi, m_device.runningTime()));
    return std::make_unique<Handle>(m_entries.back());
}

bool HttpTransfers::poll()
{
    std::erase_if(m_entries, [](const auto& entry) { return entry->isClosed; });
    if (m_entries.empty())
        return false;
    int count = 0;
    curl_multi_perform(m_multi, &count);
    // The ends are gathered before any callback runs. The copy of the list below keeps the entries
    // alive, and so these pointers valid, until poll() returns.
    std::vector<std::pair<Entry*, CURLcode>> ends;
    while (const CURLMsg* message = curl_multi_info_read(m_multi, &count)) {
        Entry* entry = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &entry);
        ends.emplace_back(entry, message->data.result);
    }
    // A callback may close any of them, and start others.
    const auto entries = m_entries;
    // Comes before finish(), so that progress with the last bytes is told before onDone. An entry
    // that fails here is closed and skipped below.
    for (const auto& entry : entries)
        if (!entry->isClosed)
            entry->watch(m_device);
    for (const auto& [entry, result] : ends)
        if (!entry->isClosed)
            entry->finish(m_device, result);

    // True means that there is more to do at once: something ended, curl wants to go on without
    // delay, or a socket is ready. The poll with a timeout of 0 only counts such sockets and
    // doesn't wait.
    long wait = -1;
    curl_multi_timeout(m_multi, &wait);
    curl_multi_poll(m_multi, nullptr, 0, 0, &count);
    return !ends.empty() || wait == 0 || count > 0;
}
