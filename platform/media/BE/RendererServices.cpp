#include "platform/media/BE/RendererServices.h"

namespace BE {
namespace {
// Of a setting that is no plain value, the word behind "=" tells what it names, or the range of its numbers; with "!"
// nothing goes without it. "*" stands for any ending: services that may be given everything open no file and start
// nothing, whatever they are told.
// Clips never get a "resource" that was not judged: it is opened by its name where the service is not installed.
constexpr RendererService kServices[] = {
    {"clip", "", "avformat avformat-novalidate",
     "resource=film! audio_index video_index astream vstream seekable set.test_audio set.test_image "
     "set.force_full_luma force_fps force_aspect_ratio "
     "force_progressive force_tff force_full_range force_colorspace force_color_trc rotate autorotate video_delay "
     "mute_on_pause"},
    {"clip", "", "qimage pixbuf",
     "resource=pictures! set.test_audio set.test_image set.force_full_luma force_aspect_ratio disable_exif autolength"},
    {"clip", "", "timewarp",
     "warp_resource=media! warp_speed=number! warp_pitch audio_index video_index astream vstream set.test_audio "
     "set.test_image set.force_full_luma force_* rotate "
     "autorotate video_delay"},
    {"clip", "", "xml xml-nogl", "resource=project! set.test_audio set.test_image"},
    {"clip", "", "consumer", "resource=standalone! set.test_audio set.test_image"},
    {"clip", "", "glaxnimate", "resource=drawing! background first_frame"},
    {"clip", "", "kdenlivetitle", "xmldata=title! templatetext force_aspect_ratio"},
    {"clip", "", "qtext pango",
     "text markup fgcolour bgcolour olcolour outline align pad family font size style weight stretch rotate "
     "line_spacing wrap_width wrap_type width_fit width_crop width height force_aspect_ratio"},
    {"clip", "", "color colour", "resource=colour!"},
    {"clip", "", "count noise tone blipflash", "direction style sound background drop frequency phase level period"},
    {"clip", "frei0r.",
     "ising0r lissajous0r nois0r onecol0r partik0l plasma test_pat_B test_pat_C test_pat_G test_pat_I test_pat_L "
     "test_pat_R",
     "resource=nothing *"},
    {"link", "", "timeremap avdeinterlace avcolour_space swresample swscale resize", "*"},
    {"filter", "",
     "audiochannels audioconvert audiomap audiowave box_blur brightness channelcopy channelswap choppy crop gamma "
     "greyscale grayscale imageconvert mirror mono obscure panner pillar_echo charcoal chroma chroma_hold dance "
     "dynamictext dynamic_loudness fft invert lift_gamma_gain loudness lumakey rgblut sepia spot_remover strobe text "
     "threshold timer burningtv BurningTV lumaliftgaingamma rotoscoping telecide boxblur wave oldfilm "
     "grain tcolor vignette audiolevelgraph audiowaveform qtblend qtcrop audiospectrum "
     "lightshow rbpitch cairoblend_mode deinterlace avdeinterlace avcolour_space avcolor_space swscale swresample",
     "*"},
    // They crash at larger numbers, or never come to an end.
    {"filter", "", "dust", "maxdiameter=0..400 maxcount=0..400"},
    {"filter", "", "lines", "num=0..400 line_width=0..400 darker lighter"},
    {"filter", "", "volume", "window=0..400 *"},
    // On the clip itself it waits for itself, and on anything but a title the other one looks for ever for its letters.
    {"filter in a track", "", "freeze", "*"},
    {"filter of a title", "", "typewriter", "*"},
    {"filter", "", "affine",
     "background=background producer.resource=colour transition.* use_normalised use_normalized"},
    {"filter", "", "watermark",
     "resource=media! distort reverse deinterlace composite.geometry composite.progressive composite.distort "
     "composite.halign composite.valign composite.softness composite.fill composite.operator"},
    {"filter", "", "luma", "resource=wipe cycle duration luma.softness luma.reverse luma.invert luma.alpha_over"},
    {"filter", "", "shape",
     "resource=mask mix softness invert invert_mask reverse use_luminance use_mix audio_match alpha_operation "
     "in_point"},
    {"filter", "", "mask_start", "filter=filter"},
    {"filter", "", "mask_apply", "transition=transition"},
    {"filter", "", "qtext",
     "argument geometry family size style weight fgcolour bgcolour olcolour outline pad halign valign html overflow-y "
     "pixel_ratio"},
    {"filter", "", "gpstext",
     "resource=table gps.file=table argument time_offset smoothing_value gps_processing_start_time speed_multiplier "
     "updates_per_second gps_start_text video_start_text auto_gps_* majoroffset_sign videofile_timezone_seconds "
     "geometry family size style weight fgcolour bgcolour olcolour outline pad halign valign"},
    {"filter", "", "gpsgraphic",
     "resource=table bg_img_path=picture time_offset smoothing_value speed_multiplier graph_* trim_* crop_* "
     "color_style color.* show_* now_dot_color angle thickness legend_unit draw_individual_dots rect bg_scale_w "
     "bg_opacity gps_start_text video_start_text auto_gps_* map_* majoroffset_sign"},
    {"filter", "", "vidstab",
     "results=table! shakiness accuracy stepsize mincontrast tripod smoothing maxshift maxangle crop invert relative "
     "zoom optzoom zoomspeed sharpen"},
    {"filter", "", "opencv.tracker",
     "results rect shape shape_width=-1..400 shape_color blur=0..200 blur_type algo steps"},
    {"filter", "", "sox", "effect=sox!"},
    {"filter", "avfilter.",
     "acompressor acontrast acrusher adeclick adeclip adecorrelate adelay adenorm aderivative adynamicequalizer "
     "adynamicsmooth aecho aemphasis aeval aexciter afade afftdn afftfilt afreqshift afwtdn agate aintegral alimiter "
     "allpass aloop amplify anlmdn aphaser aphaseshift apsyclip apulsator asoftclip asubboost asubcut asupercut "
     "asuperpass asuperstop atadenoise atilt avgblur bandpass bandreject bass bilateral biquad bitplanenoise boxblur "
     "bs2b bwdif cas channelmap chorus chromahold chromakey chromanr chromashift ciescope colorbalance "
     "colorchannelmixer colorcontrast colorcorrect colorhold colorize colorkey colorlevels colormatrix colorspace "
     "colortemperature compand compensationdelay convolution crop crossfeed crystalizer datascope dblur dcshift "
     "dctdnoiz deband deblock dedot deesser deflate deflicker delogo despill dialoguenhance dilation doubleweave "
     "drawbox drawgraph drawgrid dynaudnorm earwax edgedetect elbg epx eq equalizer erosion estdif exposure "
     "extrastereo fade fftdnoiz fftfilt field fieldorder fillborders flanger floodfill fspp gblur geq gradfun "
     "grayworld greyedge haas hdcd hflip highpass highshelf histeq histogram hqdn3d hqx hsvhold hsvkey hue "
     "huesaturation il inflate kerndeint kirsch lagfun lenscorrection limiter loop loudnorm lowpass lowshelf lumakey "
     "lut lutrgb lutyuv maskfun mcompand median monochrome negate nlmeans noise normalize oscilloscope owdenoise pad "
     "perspective phase photosensitivity pixelize pixscope pp pp7 prewitt pseudocolor random removegrain rgbashift "
     "roberts rotate rubberband sab scharr scroll setrange shear shuffleframes shufflepixels shuffleplanes smartblur "
     "sobel speechnorm spp stereo3d stereotools stereowiden super2xsai superequalizer swaprect swapuv tblend "
     "thistogram tiltshelf tlut2 tmedian tmidequalizer tmix tonemap tpad transpose treble tremolo unsharp untile v360 "
     "vaguedenoiser vectorscope vflip vibrance vibrato vignette virtualbass volume w3fdif waveform weave xbr yadif "
     "yaepblur zoompan zscale",
     "av.* position"},
    {"filter", "avfilter.", "curves",
     "av.preset av.master av.m av.red av.r av.green av.g av.blue av.b av.all av.interp av.psfile=table"},
    {"filter", "avfilter.", "selectivecolor",
     "av.correction_method av.reds av.yellows av.greens av.cyans av.blues av.magentas av.whites av.neutrals av.blacks "
     "av.psfile=table"},
    {"filter", "avfilter.", "deshake",
     "av.x av.y av.w av.h av.rx av.ry av.edge av.blocksize av.contrast av.search position"},
    {"filter", "avfilter.", "lut1d lut3d", "av.file=table! av.interp"},
    {"filter", "avfilter.", "subtitles ass",
     "av.filename=subtitles! av.fontsdir=folder av.original_size av.alpha av.charenc av.stream_index "
     "av.si av.force_style av.shaping"},
    {"filter", "avfilter.", "removelogo", "av.filename=picture!"},
    {"filter", "avfilter.", "sofalizer arnndn",
     "av.sofa=table av.model=table av.m=table av.mix av.gain av.rotation av.elevation av.radius av.type av.speakers "
     "av.lfegain av.framesize av.normalize av.interpolate av.minphase av.anglestep av.radstep"},
    {"filter", "frei0r.",
     "B G IIRblur R aech0r alpha0ps alpha0ps_alpha0ps alpha0ps_alphagrad alpha0ps_alphaspot alphagrad alphaspot "
     "balanc0r baltan bezier_curves bgsubtract0r bigsh0t_eq_mask bigsh0t_eq_to_rect bigsh0t_eq_to_stereo "
     "bigsh0t_hemi_to_eq bigsh0t_rect_to_eq bigsh0t_transform_360 bluescreen0r brightness bw0r c0rners "
     "cairogradient cluster colgate coloradj_RGB colordistance colorhalftone colorize colortap composition "
     "contrast0r d90stairsteppingfix defish0r delay0r delaygrab edgeglow elastic_scale emboss equaliz0r flippo "
     "gamma glitch0r hueshift0r invert0r keyspillm0pup lenscorrection levels lightgraffiti luminance ndvi nervous "
     "normaliz0r nosync0r posterize pr0be premultiply primaries rgbnoise rgbparade rgbsplit0r saturat0r scale0tilt "
     "scanline0r select0r sigmoidaltransfer sobel sopsat spillsupress tehRoxx0r tehroxx0r three_point_balance "
     "threelay0r threshold0r timeout tint0r transparency twolay0r vectorscope vertigo vignette",
     "*"},
    // They crash at other numbers.
    {"filter", "frei0r.",
     "3dflippo cairoimagegrid cartoon distort0r dither glow hqdn3d letterb0xed mask0mate medians pixeliz0r pr0file "
     "sharpness softglow squareblur",
     "version kdenlive* shotcut* *=0..1"},
    {"filter", "frei0r.", "curves", "version kdenlive* shotcut* 5=curve *=0..1"},
    {"filter", "frei0r.", "facebl0r facedetect",
     "Search* Neighbors Smallest Largest Recheck Ellipse Shape Stroke Alpha Antialias"},
    {"filter", "frei0r.", "bigsh0t_stabilize_360",
     "analysisFile=table offset interpolation useBackTrackpoints sampleRadius searchRadius clipOffset stabilize* "
     "smooth* timeBias*"},
    // Its own values have numbers for names. Others name a document that tells which effects to load.
    {"filter", "ladspa.", "*", "0* 1* 2* 3* 4* 5* 6* 7* 8* 9* instances wetness"},
    {"transition", "", "mix matte qtblend affine", "*"},
    {"transition", "", "luma", "resource=wipe softness reverse invert alpha_over fill progressive"},
    {"transition", "", "composite",
     "luma=wipe geometry progressive distort crop_to_fill halign valign softness luma_invert sliced_composite fill "
     "operator aligned deinterlace invert crop refresh"},
    {"transition", "frei0r.",
     "addition addition_alpha alphaatop alphain alphainjection alphaout alphaover alphaxor blend burn cairoaffineblend "
     "cairoblend color_only composition darken difference divide dodge grain_extract grain_merge hardlight hue lighten "
     "multiply overlay saturation screen softlight subtract uvmap value xfade0r",
     "*"},
};

// Whoever judges values refuses all those of a kind that he does not know.
constexpr std::string_view kKinds =
    "background colour curve drawing film filter folder mask media nothing number picture pictures project sox "
    "standalone "
    "subtitles table title transition wipe";

constexpr bool HasKnownKinds(std::string_view settings) {
    return !AnyWord(settings, [](std::string_view word) {
        std::size_t const sign = word.find('=');
        if (sign == word.npos) return false;
        std::string_view kind = word.substr(sign + 1);
        if (kind.ends_with('!')) kind.remove_suffix(1);
        return kind.find("..") == kind.npos && !AnyWord(kKinds, [&](auto known) { return known == kind; });
    });
}
static_assert(std::ranges::all_of(kServices, HasKnownKinds, &RendererService::settings));
}  // namespace

std::span<RendererService const> GetRendererServices() { return kServices; }
}  // namespace BE
