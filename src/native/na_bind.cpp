#include "native/na_bind.h"

#include "codes/messages/exchange_messages.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "native/iface/na_iface.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "spaces/modes.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr std::uint32_t file_error_2 = 102; // no such file

// Never destroyed: a library's own threads may still run while the process ends.
auto& libraries = *new std::vector<std::weak_ptr<na_library_record>>; // the oldest first

std::vector<std::shared_ptr<na_library_record>> loaded_libraries() {
    std::erase_if(libraries, [](const auto& library) { return library.expired(); });
    std::vector<std::shared_ptr<na_library_record>> loaded;
    for (const auto& library : libraries)
        if (auto alive = library.lock()) loaded.push_back(std::move(alive));
    return loaded;
}

std::shared_ptr<na_library_record> na_find_library(const std::u16string& file) {
    for (const auto& library : loaded_libraries())
        if (library->name == file) return library;
    return nullptr;
}

std::shared_ptr<na_library_record> na_load_library(const std::u16string& file) {
    std::shared_ptr<na_library_record> library(new na_library_record{os_library(utf8_from_utf16(file)), file});
    const os_library& module = library->module;
    if (!module)
        err_signal(file_error_2, why::shared_library_could_not_be_loaded,
                   err_arguments({u": ", utf16_from_utf8(module.failure())}));
    library->free_result = module.find<void(void*)>("FreeUsedZalvorResult");
    if (const auto introduce = module.find<int(const zalvor_functions*, void*)>("ZalvorGetInterpreterFunctions")) {
        library->has_interface = true;
        if (const int error = introduce(&interp_functions_table, library.get())) iface_raise(error);
    }
    libraries.push_back(library);
    return library;
}

std::shared_ptr<na_library_record> na_bind_library(const std::u16string& file) {
    const auto known = na_find_library(file);
    return known ? known : na_load_library(file);
}

std::shared_ptr<const na_binding> new_binding(na_decl_state declared, std::u16string_view declaration) {
    std::shared_ptr<na_binding> binding(new na_binding{na_program(std::move(declared)), nullptr});
    na_program& program = binding->program;
    binding->library = na_bind_library(program.library);
    if (!binding->library->has_interface && std::ranges::count(program.arguments, na_type::array_slot, &na_spec::type))
        na_parse_fail(declaration, u"PP: shared library must supply ZalvorGetInterpreterFunctions()");
    const std::string symbol = utf8_from_utf16(program.function) + (program.wide ? "W" : "");
    if (!program.function.empty()) binding->address = binding->library->module.find(symbol.c_str());
    if (!binding->address) err_signal(err::value, why::specified_function_could_not_be_found);
    na_compile_decl(program);
    binding->faults_are_errors = cfg_get_int("ErrorOnExternalException", 0) != 0;
    binding->keeps_to_itself = !program.refusal && !program.asynchronous && !binding->library->has_interface &&
                               !std::ranges::count(program.arguments, na_type::callback, &na_spec::type);
    return binding;
}

std::u16string text_of(slot& argument, unsigned lowest_rank) {
    pock_require_array(argument);
    if (!argument->is_character()) err_signal(err::domain);
    if (argument->rank() < lowest_rank || argument->rank() > 1) err_signal(err::rank);
    return pock_to_u16(argument.get());
}

std::u16string name_for(const na_decl_state& declared) {
    if (reg.left.empty() && declared.function.empty()) err_signal(err::value);
    const std::u16string name = reg.left.empty() ? declared.function : text_of(reg.left, 0);
    if (!ns_is_name(name)) err_signal(err::domain);
    return name;
}

std::uint32_t header_of(const na_program& program) {
    return (program.arguments.empty() ? 0u : header::right) | (program.result ? header::result : 0u);
}

held new_association(const slot& name, const slot& declaration, std::shared_ptr<const na_binding> binding) {
    const word type = external_function::type_word(external_kind::native, header_of(binding->program));
    temp_entry file{pock_from_wstr(binding->library->name)};
    temp_entry hold{rt_res_new(resource_kind::library, file, std::move(binding))};
    na_assoc* const association = pock_new_object<na_assoc>(type);
    association->name = pock_share(name.value);
    association->owner = hold.give();
    association->declaration = pock_share(declaration.value);
    return association;
}

} // namespace

action na_associate() {
    const std::u16string declaration = text_of(reg.right, 1);
    na_decl_state declared = na_parse_decl(declaration);
    const std::u16string name = name_for(declared);
    const temp_entry entry{pock_share(sym_lookup(name, insert::yes))};
    temp_entry association{new_association(entry, reg.right, new_binding(std::move(declared), declaration))};

    const auto named = entry.value.as<symtab_entry>();
    const name_class was = named->classified();
    if (was != name_class::undefined && was != name_class::function && was != name_class::op) err_signal(err::syntax);
    named->classify(name_class::function);
    std::swap(named->value, association.value);
    return give(exec.modes.result_expected ? pock_from_wstr(name) : held{});
}

std::shared_ptr<const na_binding> na_binding_of(const na_assoc* association) {
    const held owner = association->owner, text = association->declaration;
    auto binding = rt_res_payload<const na_binding>(owner, resource_kind::library);
    if (binding) return binding;
    const std::uint32_t header_flags = association->header_flags();
    const temp_entry hold{pock_share(owner)}; // the library may allocate when it is introduced
    if (rt_res_is(owner, resource_kind::library) && text.is_pocket() && text->is_character())
        err_guard([&, declaration = pock_to_u16(text.get())] {
            binding = new_binding(na_parse_decl(declaration), declaration);
        });
    if (!binding || header_of(binding->program) != header_flags)
        err_signal(err::value, why::external_function_no_longer_exists);
    rt_res_hold(hold.value.as<resource_record>(), binding);
    return binding;
}

action na_list_libraries() {
    pock_require_array(reg.right);
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (reg.right->item_count() != 0) err_signal(err::length);
    rt_res_settle();
    std::vector<std::u16string> names;
    for (const auto& library : loaded_libraries()) names.push_back(library->name);
    return give(pock_from_texts(names));
}

} // namespace zalvor
