// A main module: a shared library that brings the game's classes, among them Main and Config.
//
// A library stays in memory, since what it has made may outlive it by a moment. But it gives the names of its classes
// to the next one.

#pragma once

#include "object/object.h"

#include <string>

class LoadedModule {
public:
    LoadedModule() = default;
    // Throw an Error for what is no main module, or was made for another version of the libraries below it.
    explicit LoadedModule(const std::string& file);
    static LoadedModule ofBytes(std::string_view bytes);

    LoadedModule(LoadedModule&& other) noexcept : m_library(std::exchange(other.m_library, nullptr)) { }
    LoadedModule& operator=(LoadedModule&& other) noexcept
    {
        std::swap(m_library, other.m_library);
        return *this;
    }
    ~LoadedModule();

    explicit operator bool() const { return m_library; }
    void prepare(const std::string& server, const std::string& publisherKey) const; // Called before the module starts.

private:
    void* m_library = nullptr;
};
