#pragma once

#include "sorvik/public/include/source/RDXPort.h"

// Artwork that is placed in drawings and written for printers by the program itself.
namespace QOB_T_MT {
struct _t_RDXCMYKColorRec;
struct _t_RDXPSPassThroughNInk;
struct _t_RDXRGBColorRec;

using CPOSDict = CZUVDictionary;

// Tells which fonts, procedures and inks the artwork needs. Each writes the text of the entry with that index; 0: there
// is none. Nothing here may throw.
class RDXPrintPSResInfoClient : public CQOBVirtualClientBase {
public:
    virtual unsigned char FontNeeded(unsigned index, char* text) = 0;
    virtual unsigned char FontSupplied(unsigned index, char* text) = 0;
    virtual unsigned char ProcNeeded(unsigned index, char* text, float* version, unsigned short* revision) = 0;
    virtual unsigned char ProcSupplied(unsigned index, char* text, float* version, unsigned short* revision) = 0;
    virtual unsigned char Ink(unsigned index, char* text, float* density) = 0;
    virtual unsigned char NInk(unsigned index, char* text, _t_RDXPSPassThroughNInk* ink) = 0;
    virtual unsigned char RGBColor(unsigned index, char* text, _t_RDXRGBColorRec* color) = 0;
    virtual unsigned char CMYKCustomColor(unsigned index, char* text, _t_RDXCMYKColorRec* color) = 0;
    virtual unsigned char CMYKProcessColor(unsigned index, char* text, _t_RDXCMYKColorRec* color) = 0;
    virtual void ProcessColorsUsed(bool* cyan, bool* magenta, bool* yellow, bool* black) = 0;
};

struct CRDXNewPrintPSResInfo {
    static bool Init() { return GetGlobalRDXNewPrintPSResInfoInterfaceProcs(); }
    // The callbacks in the order of the client's operations, and one that deletes it.
    template <class... Callbacks>
    static QOBContainer* NewRDXPrintPSResInfoClient(RDXPrintPSResInfoClient* client, Callbacks const&... callbacks) {
        return AskOr<QOBContainer*>(nullptr, At("RDXNewPrintPSResInfoInterface", "NewPrintPSResInfoClient"), client,
                                    callbacks...);
    }
};

// Answers through the stack's object for a client.
class CRDXPrintPSResInfoClient : public Handle<QOBContainer>, public RDXPrintPSResInfoClient {
public:
    CRDXPrintPSResInfoClient() = default;
    CRDXPrintPSResInfoClient(QOBContainer* object, bool adopt = false);
    explicit CRDXPrintPSResInfoClient(
        RDXPrintPSResInfoClient* client);        // which stays the caller's when no registry takes it
    RDXPrintPSResInfoClient* GetClient() const;  // null when the program did not make it

    unsigned char FontNeeded(unsigned index, char* text) override;
    unsigned char FontSupplied(unsigned index, char* text) override;
    unsigned char ProcNeeded(unsigned index, char* text, float* version, unsigned short* revision) override;
    unsigned char ProcSupplied(unsigned index, char* text, float* version, unsigned short* revision) override;
    unsigned char Ink(unsigned index, char* text, float* density) override;
    unsigned char NInk(unsigned index, char* text, _t_RDXPSPassThroughNInk* ink) override;
    unsigned char RGBColor(unsigned index, char* text, _t_RDXRGBColorRec* color) override;
    unsigned char CMYKCustomColor(unsigned index, char* text, _t_RDXCMYKColorRec* color) override;
    unsigned char CMYKProcessColor(unsigned index, char* text, _t_RDXCMYKColorRec* color) override;
    void ProcessColorsUsed(bool* cyan, bool* magenta, bool* yellow, bool* black) override;
};

// Plays the artwork into ports. False: that failed.
class RDXEPSClient : public CQOBVirtualClientBase {
public:
    explicit RDXEPSClient(std::uint32_t type = 0) : type(type) {}
    virtual bool PlayArtwork(CRDXPort const& port) = 0;
    virtual bool MustExamineArtworkForProperties() { return false; }
    virtual std::uint32_t GetInjectionType() { return 0x3FFFFFFF; }
    virtual CRDXPrintPSResInfoClient GetEPSResourceServer() { return {}; }
    virtual CRDXOPI GetOPI() { return {}; }
    virtual CQOBSimpleStream GetFontPSStream(char const*) { return {}; }
    virtual void InjectEPSContent(CQOBSimpleStream&, CPOSDict&) {}
    virtual bool PlayEPS(CRDXGStatePort const&) { return false; }

    std::uint32_t const type;
};

struct CRDXNewEPSClient {
    static bool Init() { return GetGlobalRDXNewEPSClientInterfaceProcs(); }
    // The callbacks in the order GetType, PlayArtwork, GetInjectionType, GetEPSResourceServer, GetOPI, GetFontPSStream,
    // InjectEPSContent, PlayEPS, ExamineArtworkForProperties, DeleteClient.
    template <class... Callbacks>
    static QOBContainer* NewEPSClient(RDXEPSClient* client, Callbacks const&... callbacks) {
        return AskOr<QOBContainer*>(nullptr, At("RDXNewEPSClientInterface", "NewEPSClient"), client, callbacks...);
    }
};

class CRDXEPSClient : public CRDXEPSClientBase {
public:
    explicit CRDXEPSClient(RDXEPSClient* client);  // which stays the caller's when no registry takes it
    virtual ~CRDXEPSClient() = default;
    virtual bool PlayArtwork(RDXPort* port) const;
    virtual bool PlayEPS(RDXGStatePort* port) const;

    std::uint32_t GetType() const { return Get<std::uint32_t>(Own("RDXEPSClientInterface", "GetType"), *this); }
    std::uint32_t GetInjectionType() const {
        return Get<std::uint32_t>(Own("RDXEPSClientInterface", "GetInjectionType"), *this);
    }
    CRDXPrintPSResInfoClient GetEPSResourceServer() const {
        return Get<QOBContainer*>(Own("RDXEPSClientInterface", "GetEPSResourceServer"), *this);
    }
    CRDXOPI GetOPI() const { return Get<RDXOPI*>(Own("RDXEPSClientInterface", "GetOPI"), *this); }
    CQOBSimpleStream GetFontPSStream(char const* font) const {
        return Get<QOBContainer*>(Own("RDXEPSClientInterface", "GetFontPSStream"), *this, font);
    }
    void InjectEPSContent(CQOBSimpleStream& stream, CPOSDict& options) const {
        Ask(Own("RDXEPSClientInterface", "InjectEPSContent"), *this, stream, options);
    }
    bool MustExamineArtworkForProperties() const {
        return Get<std::uint32_t>(Own("RDXEPSClientInterface", "ExamineArtwork"), *this);
    }
};
}  // namespace QOB_T_MT
