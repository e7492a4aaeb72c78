// Reads one file after another for the engine.

#pragma once

#include "object/class.h"

#include <deque>

class LoadFile final : public Object {
public:
    static constexpr int NO_EXISTS = 0; // Never reported: a missing file is an error like any other.
    static constexpr int READ_SUCCESS = 1;
    static constexpr int IO_ERROR = 2;

    // `loadRet` gets one of these codes, the file's bytes or, unless they are wanted, its picture, and `cs`.
    void load(const Text& filePath, const Function& loadRet, const Value& cs = nullptr, bool isLoadBinary = true);
    // The path begins with "/" and lies in the package or the storage directory, which it can't leave.
    void loadApplicationPath(
        const Text& filePath, const Function& loadRet, const Value& cs = nullptr, bool isLoadBinary = true);
    void loadTmpApplicationPath(
        const Text& filePath, const Function& loadRet, const Value& cs = nullptr, bool isLoadBinary = true);
    void cancelLoad(); // Ends all requests; nobody hears of them.

private:
    struct Request {
        Text path; // Null for a file that may not be read.
        Function callback;
        Value value;
        bool isBinary;
    };
    void begin();
    void read(const Value& bytes);
    void finish(const Value& result);

    std::deque<Request> m_requests; // The first is being read.
    bool m_isReading = false;
    bool m_isOfStorage = false; // Whether the newest request is for a file of the storage directory.
    double m_start = 0;
    int m_round = 0; // What began in an earlier round was cancelled.
};

template <>
Class& classOf<LoadFile>();
