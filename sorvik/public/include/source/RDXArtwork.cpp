#include "sorvik/public/include/source/RDXArtwork.h"

namespace QOB_T_MT {
namespace {
// Calls the client's operation with what the stack gives. Nothing is caught: these clients do not throw.
template <auto operation> struct Forward;
template <class... Args, unsigned char (RDXPrintPSResInfoClient::*operation)(Args...)> struct Forward<operation> {
    static unsigned char Call(RDXPrintPSResInfoClient* client, Args... args) { return (client->*operation)(args...); }
};

constexpr auto kProcessColorsUsed = +[](RDXPrintPSResInfoClient* client, unsigned char* cyan, unsigned char* magenta,
                                        unsigned char* yellow, unsigned char* black) {
    bool used[4] = {};
    client->ProcessColorsUsed(&used[0], &used[1], &used[2], &used[3]);
    *cyan = used[0];
    *magenta = used[1];
    *yellow = used[2];
    *black = used[3];
};

QOBContainer* ObjectFor(RDXPrintPSResInfoClient* client) {
    using Client = RDXPrintPSResInfoClient;
    return CRDXNewPrintPSResInfo::NewRDXPrintPSResInfoClient(
        client, &Forward<&Client::FontNeeded>::Call, &Forward<&Client::FontSupplied>::Call,
        &Forward<&Client::ProcNeeded>::Call, &Forward<&Client::ProcSupplied>::Call, &Forward<&Client::Ink>::Call,
        &Forward<&Client::NInk>::Call, &Forward<&Client::RGBColor>::Call, &Forward<&Client::CMYKCustomColor>::Call,
        &Forward<&Client::CMYKProcessColor>::Call, kProcessColorsUsed, kDelete);
}

// These methods give their answer as their result.
template <class Result, class... Args> Result Tell(OwnMethod method, QOBContainer* object, Args... args) {
    return reinterpret_cast<Result (*)(QOBContainer*, Args...)>(FindMethod(object, method.row))(object, args...);
}
consteval OwnMethod Info(char const* method) { return Own("RDXPrintPSResInfoInterface", method); }
}  // namespace

CRDXPrintPSResInfoClient::CRDXPrintPSResInfoClient(QOBContainer* object, bool adopt) : Handle(object, adopt) {
    if (object) Require(Info("FontNeeded"), object);
}
CRDXPrintPSResInfoClient::CRDXPrintPSResInfoClient(RDXPrintPSResInfoClient* client) : Handle(ObjectFor(client), true) {
    Require(Info("FontNeeded"), static_cast<QOBContainer*>(*this));
}
RDXPrintPSResInfoClient* CRDXPrintPSResInfoClient::GetClient() const {
    return Tell<RDXPrintPSResInfoClient*>(Info("GetClient"), *this, kDelete);
}

unsigned char CRDXPrintPSResInfoClient::FontNeeded(unsigned index, char* text) {
    return Tell<unsigned char>(Info("FontNeeded"), *this, index, text);
}
unsigned char CRDXPrintPSResInfoClient::FontSupplied(unsigned index, char* text) {
    return Tell<unsigned char>(Info("FontSupplied"), *this, index, text);
}
unsigned char CRDXPrintPSResInfoClient::ProcNeeded(unsigned index, char* text, float* version,
                                                   unsigned short* revision) {
    return Tell<unsigned char>(Info("ProcNeeded"), *this, index, text, version, revision);
}
unsigned char CRDXPrintPSResInfoClient::ProcSupplied(unsigned index, char* text, float* version,
                                                     unsigned short* revision) {
    return Tell<unsigned char>(Info("ProcSupplied"), *this, index, text, version, revision);
}
unsigned char CRDXPrintPSResInfoClient::Ink(unsigned index, char* text, float* density) {
    return Tell<unsigned char>(Info("Ink"), *this, index, text, density);
}
unsigned char CRDXPrintPSResInfoClient::NInk(unsigned index, char* text, _t_RDXPSPassThroughNInk* ink) {
    return Tell<unsigned char>(Info("NInk"), *this, index, text, ink);
}
unsigned char CRDXPrintPSResInfoClient::RGBColor(unsigned index, char* text, _t_RDXRGBColorRec* color) {
    return Tell<unsigned char>(Info("RGBColor"), *this, index, text, color);
}
unsigned char CRDXPrintPSResInfoClient::CMYKCustomColor(unsigned index, char* text, _t_RDXCMYKColorRec* color) {
    return Tell<unsigned char>(Info("CMYKCustomColor"), *this, index, text, color);
}
unsigned char CRDXPrintPSResInfoClient::CMYKProcessColor(unsigned index, char* text, _t_RDXCMYKColorRec* color) {
    return Tell<unsigned char>(Info("CMYKProcessColor"), *this, index, text, color);
}
void CRDXPrintPSResInfoClient::ProcessColorsUsed(bool* cyan, bool* magenta, bool* yellow, bool* black) {
    unsigned char used[4] = {};
    Tell<void>(Info("ProcessColorsUsed"), *this, &used[0], &used[1], &used[2], &used[3]);
    *cyan = used[0];
    *magenta = used[1];
    *yellow = used[2];
    *black = used[3];
}

namespace {
QOBError* NewError(char const* message) {
    return gCore.newError ? gCore.newError(message, "", 0, nullptr, nullptr) : nullptr;
}

// Most calls need a client and a place for the answer.
template <class Function> QOBError* Checked(bool complete, char const* otherwise, Function&& call) {
    return complete ? Guarded(call) : NewError(otherwise);
}

constexpr auto kGetType = +[](RDXEPSClient* client, std::uint32_t* type) {
    return Checked(client && type, "client getType bad params", [&] { *type = client->type; });
};
constexpr auto kPlayArtwork = +[](RDXEPSClient* client, RDXPort* port) {
    return Guarded([&] {
        if (!client->PlayArtwork(PortOfKind<RDXPort>(port))) CQOBError::ThrowError("client playEPS failed", "", 0);
    });
};
constexpr auto kGetInjectionType = +[](RDXEPSClient* client, std::uint32_t* type) {
    return Checked(client && type, "client GetInjectionType bad params", [&] { *type = client->GetInjectionType(); });
};
constexpr auto kGetEPSResourceServer = +[](RDXEPSClient* client, QOBContainer** server) {
    return Checked(client && server, "client GetEPSResourceServer bad params",
                   [&] { *server = HandOver<QOBContainer>(client->GetEPSResourceServer()); });
};
constexpr auto kGetOPI = +[](RDXEPSClient* client, RDXOPI** opi) {
    return Checked(client && opi, "client GetOPI bad params", [&] { *opi = HandOver(client->GetOPI()); });
};
constexpr auto kGetFontPSStream = +[](RDXEPSClient* client, char const* font, QOBContainer** stream) {
    return Checked(client && stream, "client GetFontPSStream bad params",
                   [&] { *stream = HandOver(client->GetFontPSStream(font)); });
};
constexpr auto kInjectEPSContent = +[](RDXEPSClient* client, QOBContainer* stream, ZUVDictionary* options) {
    return Checked(client && stream && options, "client InjectEPSContent bad params", [&] {
        CQOBSimpleStream itsStream(stream);
        CPOSDict itsOptions(options);
        client->InjectEPSContent(itsStream, itsOptions);
    });
};
constexpr auto kPlayEPS = +[](RDXEPSClient* client, RDXGStatePort* port) {
    return Guarded([&] {
        if (!client->PlayEPS(CRDXGStatePort(port))) CQOBError::ThrowError("client playEPS failed", "", 0);
    });
};
constexpr auto kExamineArtwork = +[](RDXEPSClient* client, std::uint32_t* examine) {
    return Checked(client && examine, "client ExamineArtwork bad params",
                   [&] { *examine = client->MustExamineArtworkForProperties(); });
};
}  // namespace

CRDXEPSClient::CRDXEPSClient(RDXEPSClient* client)
    : Handle(CRDXNewEPSClient::NewEPSClient(client, kGetType, kPlayArtwork, kGetInjectionType, kGetEPSResourceServer,
                                            kGetOPI, kGetFontPSStream, kInjectEPSContent, kPlayEPS, kExamineArtwork,
                                            kDelete),
             true) {
    Require(Own("RDXEPSClientInterface", "GetType"), *this);
}
bool CRDXEPSClient::PlayArtwork(RDXPort* port) const {
    Ask(Own("RDXEPSClientInterface", "PlayArtwork"), *this, port);
    return true;
}
bool CRDXEPSClient::PlayEPS(RDXGStatePort* port) const {
    Ask(Own("RDXEPSClientInterface", "PlayEPS"), *this, port);
    return true;
}
}  // namespace QOB_T_MT
