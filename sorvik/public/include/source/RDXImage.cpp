/*
 * Builds images from pixel records and connects image clients written by the program to the
 * library. A record becomes a colour space, a pixel buffer and a rectangle, which NewImage joins
 * into one object. For clients, captureless lambdas serve as plain function pointers: they receive
 * the client pointer and forward to its virtual methods. Each clears its output first and does its
 * work inside Guarded, so a failure leaves null or zero behind.
 */
#include "sorvik/public/include/source/RDXImage.h"

#include <algorithm>

namespace QOB_T_MT {
RDXImage* CRDXNewImage::NewImageImageRec(_t_RDXImageRecord const* record, CRDXColorProfile const& profile,
                                         CRDXOPI const& opi) {
    // Bit 3 moves down to bit 2, so the family runs from 0 to 7: flags of 26 give 2 | 4 = 6, and
    // their bit 4 sets the option. A family above 3 passes only with a profile, which then decides
    // the colour space in place of the family.
    std::uint32_t const family = (record->flags & 3) | (record->flags >> 1 & 4);
    if (!Init() || (!profile && family > 3)) return nullptr;
    bool const option = record->flags & 16;
    auto space = profile ? CRDXColorSpace(profile, option, false, false, false, false)
                         : CRDXColorSpace(RDXColorSpaceFamily(family), option, true, false, false, false);
    if (record->colorTable) space = CRDXColorSpace(space, record->colorTable, record->colorCount, 0, 0);

    // The 16-bit edges are subtracted as int, so the difference cannot overflow. A top of 10 and a
    // bottom of 4 give -6, which becomes 0 rows instead of a huge size_t.
    std::size_t const rows = std::max(record->bottom - record->top, 0);
    TQOBSharedBuffer<unsigned char> const pixels(
        CQOBSharedBuff::NewBuffer(rows * record->byteWidth, record->pixels, nullptr, nullptr, nullptr), true);
    return NewImage(SVKIntCoordRect{record->left, record->top, record->right, record->bottom}, space, pixels,
                    record->bitsPerPixel, record->byteWidth, opi);
}

namespace {
void ThrowIfFailed(CQOBError const& error) {
    if (error.Get()) throw error;
}

constexpr auto kInstantiate = +[](RDXVirtualImageProducer* client, RDXImage** image) {
    *image = nullptr;
    return Guarded([&] {
        CRDXImage made;
        // The check stands before the handover: an error skips the assignment, and whatever the
        // client put in the handle is released with it.
        ThrowIfFailed(client->InstantiateImage(made));
        *image = HandOver(std::move(made));
    });
};
constexpr auto kCompressionParams = +[](RDXVirtualImageProducer* client, ZUVDictionary** parameters) {
    *parameters = nullptr;
    return Guarded([&] {
        CZUVDictionary made;
        ThrowIfFailed(client->GetExistingCompressionParams(made));
        *parameters = HandOver<ZUVDictionary>(std::move(made));
    });
};
constexpr auto kCompressionStream = +[](RDXVirtualImageProducer* client, QOBContainer** stream) {
    *stream = nullptr;
    return Guarded([&] {
        CQOBSimpleStream made;
        ThrowIfFailed(client->GetExistingCompressionStream(made));
        *stream = HandOver(std::move(made));
    });
};
constexpr auto kIsJPEGProgressive = +[](RDXVirtualImageProducer* client, std::uint32_t* progressive) {
    *progressive = 0;
    return Guarded([&] {
        bool answer = false;
        ThrowIfFailed(client->IsJPEGProgressive(answer));
        *progressive = answer;
    });
};
constexpr auto kGetTile = +[](RDXVirtualImageIterator* client, QOBContainer** tile) {
    *tile = nullptr;
    return Guarded([&] { *tile = HandOver<QOBContainer>(client->GetTile()); });
};
}  // namespace

QOBContainer* CRDXNewVirtualImage::NewVirtualImageProducer(RDXVirtualImageProducer* client) {
    constexpr auto kProc = At("RDXNewVirtualImageInterface", "NewVirtualImageProducer");
    if (!Takes(kProc, client)) return nullptr;
    // The callbacks go by position, with kDelete ahead of kIsJPEGProgressive, so a new one cannot
    // simply be put where it reads best.
    return AskOr<QOBContainer*>(nullptr, kProc, client, kInstantiate, kCompressionParams, kCompressionStream, kDelete,
                                kIsJPEGProgressive);
}

QOBContainer* CRDXNewVirtualImage::NewVirtualImageIterator(RDXVirtualImageIterator* client) {
    constexpr auto kProc = At("RDXNewVirtualImageInterface", "NewVirtualImageIterator");
    return Takes(kProc, client) ? AskOr<QOBContainer*>(nullptr, kProc, client, kGetTile, kDelete) : nullptr;
}
}  // namespace QOB_T_MT
