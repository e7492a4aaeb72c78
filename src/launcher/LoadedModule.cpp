/*
 * Loads a shared library, finds out which classes it registered by comparing the registry before
 * and after, and accepts it only if Main and Config can then be found. The classes are remembered
 * by library handle, so that the names can be taken away with the module and given back when the
 * same library is loaded again.
 */
#include "launcher/LoadedModule.h"

#include "object/class_names.h"

#include <dlfcn.h>
#include <map>
#include <sys/mman.h>
#include <unistd.h>

// A library registers its classes only when it is first loaded.
static std::map<void*, std::vector<Class*>>& classesByLibrary()
{
    static std::map<void*, std::vector<Class*>> all;
    return all;
}

LoadedModule::LoadedModule(const std::string& file)
{
    // This must be a copy, since dlopen adds to the registry while it runs.
    const std::vector<Class*> before(Class::all().begin(), Class::all().end());
    m_library = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!m_library)
        throw Error(dlerror());
    // For a library already in memory dlopen gives the same handle and runs no initialisers, so a
    // comparison would find nothing new.
    if (const auto known = classesByLibrary().find(m_library); known != classesByLibrary().end()) {
        recallClasses(known->second);
    } else {
        std::vector<Class*>& own = classesByLibrary()[m_library];
        for (Class* const type : Class::all())
            if (std::ranges::find(before, type) == before.end())
                own.push_back(type);
    }
    if (Class::named("Main") && Class::named("Config"))
        return;
    // A constructor that throws gets no destructor call, so the names are taken back here.
    forgetClasses(classesByLibrary()[m_library]);
    throw Error("this library is no main module: " + file);
}

LoadedModule LoadedModule::ofBytes(std::string_view bytes)
{
    const int file = memfd_create("main module", MFD_CLOEXEC);
    // A write may take only part of the bytes, so it goes on with the rest.
    while (file >= 0 && !bytes.empty()) {
        const ssize_t written = ::write(file, bytes.data(), bytes.size());
        if (written <= 0)
            break;
        bytes.remove_prefix(static_cast<std::size_t>(written));
    }
    if (file < 0 || !bytes.empty())
        throw Error("there is no memory for the main module");
    return LoadedModule("/proc/self/fd/" + std::to_string(file)); // The file stays open to keep each name unique.
}

void LoadedModule::prepare(const std::string& server, const std::string& publisherKey) const
{
    using Prepare = void (*)(const char* server, const char* publisherKey);
    if (const auto prepare = reinterpret_cast<Prepare>(dlsym(m_library, "prepareMainModule")))
        prepare(server.c_str(), publisherKey.c_str());
}

LoadedModule::~LoadedModule()
{
    if (m_library)
        forgetClasses(classesByLibrary()[m_library]);
}
